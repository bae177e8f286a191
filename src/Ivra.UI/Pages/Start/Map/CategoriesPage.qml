pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The categories of a source's universes. One that is touched gives way to its universes.
Item {
    id: root
    required property CategoryContainerPageViewModel viewModel
    readonly property int margin: Window.width >= 1080 ? Style.gapPage : Style.gapL // as the start page

    Rectangle { anchors.fill: parent; visible: root.viewModel.isOverPicture; color: Style.alpha(Style.night, 0.6) }
    MapStatus { anchors.fill: parent; viewModel: root.viewModel }
    Item {
        anchors { fill: parent; topMargin: root.height / 6; leftMargin: root.margin; rightMargin: root.margin } // below the tabs

        ScrollArea {
            anchors.fill: parent
            visible: !root.viewModel.canGoBack
            contentHeight: panel.implicitHeight + Style.gapXL

            WrapPanel {
                id: panel
                x: root.viewModel.isFullScreen ? (parent.width - Math.min(implicitWidth, width)) / 2 : 0
                width: Math.min(root.viewModel.maxWidth, parent.width)

                Repeater {
                    model: root.viewModel.categories

                    Item {
                        id: place
                        required property CategoryViewModel modelData

                        implicitWidth: modelData.width + Style.gapS
                        implicitHeight: modelData.height + Style.gapS

                        Tile {
                            width: place.modelData.width; height: place.modelData.height
                            name: place.modelData.title
                            accessibleName: place.modelData.name
                            picture: place.modelData.preview
                            icon: "folder_open"
                            command: place.modelData.selectCategoryCommand

                            Plate { anchors.fill: parent; radius: Style.radiusItem; rimColor: place.modelData.borderColor; rimWidth: 3 }
                        }
                    }
                }
            }
        }
        MapHeader { id: header; visible: root.viewModel.canGoBack; width: parent.width; viewModel: root.viewModel }
        TileGrid {
            anchors { fill: parent; topMargin: header.height + Style.gapL }
            visible: root.viewModel.canGoBack
            rows: root.viewModel.universes
            tileView: root.viewModel.tileView
            isCentred: root.viewModel.isFullScreen
        }
    }
}
