pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property ShareSelectionViewModel viewModel

    Row {
        id: tabs
        x: -Style.gapM

        Repeater {
            model: root.viewModel.lists

            Tab {
                required property ShareList modelData
                overPaper: true
                enabled: modelData.entries.count > 0
                text: modelData.title
                selected: modelData === root.viewModel.activeList
                onClicked: root.viewModel.activeList = modelData
            }
        }
    }
    CheckBox {
        anchors.right: parent.right
        visible: root.viewModel.activeList.entries.count > 1
        overPaper: true
        text: Res.Get("ProjectPage.ShareFlyout.All")
        checked: root.viewModel.areAllSelected
        onToggled: checked => root.viewModel.SelectAll(checked)
    }
    ScrollGrid {
        id: grid
        anchors { top: tabs.bottom; topMargin: Style.gapM; bottom: targets.top; bottomMargin: Style.gapM }
        width: parent.width + Style.gapS
        overPaper: true
        cellWidth: Math.floor(width / Math.max(1, Math.floor(width / 210)))
        cellHeight: height / Math.max(1, Math.round(height / 176)) // cuts no row
        model: root.viewModel.activeList.entries
        delegate: Pressable {
            id: entry
            required property ShareItemInstanceViewModel modelData
            width: grid.cellWidth - Style.gapS
            height: grid.cellHeight - Style.gapS
            overPaper: true
            fill: modelData.isSelected ? Style.paperChosen : Style.paperWash
            accessibleName: modelData.name
            Accessible.role: Accessible.CheckBox
            Accessible.checked: modelData.isSelected
            onClicked: modelData.isSelected = !modelData.isSelected

            ImageEx {
                id: picture
                anchors { fill: parent; margins: 12; bottomMargin: Style.touch }
                radius: Style.gapXS
                source: entry.modelData.thumbnail
                opacity: entry.modelData.isSelected ? 1 : 0.5
            }
            Icon { anchors.centerIn: picture; visible: !picture.hasPicture; name: "description"; size: Style.iconLarge; color: Style.paperEdge }
            Icon {
                id: tick
                anchors { left: parent.left; bottom: parent.bottom; margins: 12 }
                name: entry.modelData.isSelected ? "check_box" : "check_box_outline_blank"
                color: entry.modelData.isSelected ? Style.accent : Style.paperEdge
            }
            Column {
                anchors { left: tick.right; right: parent.right; margins: Style.gapS; verticalCenter: tick.verticalCenter }
                Label { width: parent.width; text: entry.modelData.name; font: Style.label; color: Style.ink; Accessible.ignored: true }
                Label { width: parent.width; visible: text !== ""; text: entry.modelData.pages; font: Style.caption; color: Style.inkSoft }
            }
        }
    }
    Grid {
        id: targets
        anchors.bottom: parent.bottom
        width: parent.width
        columns: 2
        spacing: Style.gapS

        Repeater {
            model: root.viewModel.exportTargets

            ListRow {
                required property var modelData
                required property int index
                width: (targets.width - targets.spacing) / 2
                overPaper: true
                fill: Style.paperWash
                enabled: root.viewModel.hasSelection
                icon: modelData.icon
                text: modelData.name
                details: modelData.description
                trailingIcon: "chevron_right"
                onClicked: root.viewModel.ChooseTarget(index)
            }
        }
        Notice { width: targets.width; visible: root.viewModel.exportTargets.length === 0; overPaper: true; icon: "block"; text: Res.Get("ExportTarget.Share.Error") }
    }
}
