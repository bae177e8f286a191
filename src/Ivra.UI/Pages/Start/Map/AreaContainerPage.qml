pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A map of areas, and beside it the universes of what is selected.
Item {
    id: root
    required property AreaContainerPageViewModel viewModel
    readonly property var columns: viewModel.isFullScreen ? [0.25, 0.3, 0.4, 0.05] : [0.05, 0.4, 0.55, 0]

    Rectangle { anchors.fill: parent; visible: root.viewModel.isOverPicture; color: Style.alpha(Style.night, 0.6) }
    MapStatus { anchors.fill: list; viewModel: root.viewModel }
    OutlineMap {
        x: root.columns[0] * root.width
        y: root.height / 6 // below the tabs
        width: root.columns[1] * root.width
        height: root.height - y - Style.gapXL
        box: root.viewModel.boundingBox
        strokeThickness: root.viewModel.strokeThickness

        Repeater {
            model: root.viewModel.areas

            OutlineArea {
                required property AreaViewModel modelData
                readonly property string accessibleName: modelData.name

                enabled: modelData.enabled
                outline: modelData.outline
                fill: modelData.filledColor
                selected: modelData.isSelected
                activeFocusOnTab: true
                onClicked: root.viewModel.Touch(modelData)
                Accessible.role: Accessible.Button
                Accessible.name: accessibleName
                Accessible.selected: selected
                Accessible.onPressAction: click()
            }
        }
    }
    Item {
        id: list
        x: (root.columns[0] + root.columns[1]) * root.width + Style.gapXL
        y: root.height / 6
        width: root.columns[2] * root.width - Style.gapXL
        height: root.height - y

        MapHeader { id: header; width: parent.width; viewModel: root.viewModel }
        TileGrid {
            anchors { fill: parent; topMargin: header.height + Style.gapL }
            rows: root.viewModel.universes
            tileView: root.viewModel.tileView
        }
    }
}
