pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI.Editor

// A board of the chosen screen, as large as there is room, and below it the choice of the screen.
Item {
    id: root
    required property UniverseDesignerViewModel viewModel
    readonly property ItemDesignerViewModel selected: viewModel.selected

    ZoomBox {
        id: box
        objectName: "designer"
        anchors { fill: parent; bottomMargin: tools.height + Style.gapS }
        target: selectedItem
        targetScale: fitted.factor * selectedItem.scale
        zoom: root.selected.zoomed

        Viewbox {
            id: fitted
            anchors.fill: parent

            Backdrop {
                id: canvas
                width: root.viewModel.size.width
                height: root.viewModel.size.height
                clip: true

                ImageEx { anchors.fill: parent; source: root.viewModel.backgroundImage; stretch: ImageEx.UniformToFill; isCached: false }
                ItemDesignerView { objectName: "backgroundItem"; anchors.fill: parent; visible: root.viewModel.hasBackgroundItem; viewModel: root.viewModel.backgroundItem }
                Item {
                    id: site // of the selected item: what the bar leaves free
                    width: parent.width
                    height: parent.height - (links.visible ? links.height : 0)

                    ItemDesignerView {
                        id: selectedItem
                        objectName: "selectedItem"
                        anchors.centerIn: parent
                        visible: root.selected.isVisible
                        width: root.selected.size.width
                        height: root.selected.size.height
                        scale: Math.min(1, (site.width - Style.gapL) / width, (site.height - Style.gapL) / height)
                        viewModel: root.selected
                        seenScale: box.targetScale
                        Shadow { visible: root.selected.cornerRadius > 0 }
                    }
                }
                Rectangle {
                    id: links
                    anchors.bottom: parent.bottom
                    width: parent.width
                    height: 184
                    visible: root.viewModel.rootItemLinks.count > 0
                    color: Style.alpha(root.viewModel.theme.darkDarkColor, 0.84)

                    ScrollList {
                        id: tiles
                        objectName: "links"
                        anchors { fill: parent; topMargin: Style.gapM; bottomMargin: Style.gapS }
                        leftMargin: Style.gapL
                        rightMargin: Style.gapL
                        orientation: ListView.Horizontal
                        spacing: Style.gapS
                        currentIndex: -1
                        model: root.viewModel.rootItemLinks
                        delegate: ItemLink {
                            id: tile
                            required property DesignerRootItemLinkViewModel modelData
                            required property int index
                            width: 172
                            height: tiles.height - Style.gapS // room for the indicator below
                            viewModel: modelData
                            onClicked: root.viewModel.OnLinkClicked(index, tile.mapToItem(null, 0, 0, tile.width, tile.height))
                            Component.onCompleted: modelData.OnLoaded()
                        }
                        WheelHandler { onWheel: event => tiles.flick(event.angleDelta.y * 12, 0) }
                    }
                }
            }
        }
    }
    Row {
        id: tools
        anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        spacing: Style.gapS

        DropDown {
            objectName: "designerSize"
            width: Math.min(360, root.width - zoom.width - Style.gapS)
            accessibleName: Res.Get("Editor.DesignerSize")
            model: root.viewModel.designerSizes
            currentIndex: root.viewModel.currentDesignerSize
            onChosen: index => root.viewModel.ChooseDesignerSize(index)
        }
        RoundButton {
            id: zoom
            objectName: "zoom"
            enabled: root.selected.isVisible
            icon: root.selected.zoomed ? "zoom_out_map" : "center_focus_strong"
            accessibleName: Res.Get("Editor.Zoom")
            checked: root.selected.zoomed
            command: root.selected.toggleZoomCommand
        }
    }
    Item {
        id: place
        CommandMenu { id: menu }
    }
    Connections {
        target: root.viewModel
        function onMenuRequested(tile, entries) {
            const corner = root.mapFromItem(null, tile.x, tile.y)
            place.x = corner.x; place.y = corner.y
            place.width = tile.width; place.height = tile.height
            menu.show(entries)
        }
    }
}
