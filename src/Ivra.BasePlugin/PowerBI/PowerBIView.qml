pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property PowerBIViewModel viewModel

    isInitialized: !viewModel.loading
    color: viewModel.theme.darkDarkColor

    ScrollGrid {
        anchors { top: parent.top; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter; margins: Style.gapM; topMargin: Style.control }
        width: Math.floor(Math.min(root.viewModel.maxWidth, root.width - Style.gapM) / cellWidth) * cellWidth
        cellWidth: 180
        cellHeight: 96
        model: root.viewModel.items
        delegate: Item {
            id: cell
            required property string modelData
            required property int index
            width: 180; height: 96

            BoardButton {
                anchors { fill: parent; margins: Style.gapXS }
                fill: Style.legible(root.viewModel.theme.darkColor, Style.text, 4.6)
                accessibleName: cell.modelData
                command: root.viewModel.showCommand
                commandParameter: cell
                Label {
                    anchors { fill: parent; margins: Style.gapS }
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                    wrapMode: Text.Wrap
                    elide: Text.ElideRight
                    font: Style.label
                    text: cell.modelData
                }
            }
        }
    }
    Progress { anchors.centerIn: parent; width: Math.min(160, root.width / 2); visible: root.viewModel.loading }
    Column {
        anchors.centerIn: parent
        scale: Math.min(1, (root.height - Style.gapL) / Math.max(1, height)) // whole in a small item too
        spacing: Style.gapM
        visible: root.viewModel.errorMessage !== "" && !root.viewModel.loading
        Notice { width: Math.min(360, root.width - 2 * Style.gapL); icon: "bar_chart"; text: root.viewModel.errorMessage }
        BoardButton {
            anchors.horizontalCenter: parent.horizontalCenter
            width: retry.width + 2 * Style.gapL; height: Style.touch
            radius: height / 2
            fill: Style.wash
            accessibleName: retry.text
            command: root.viewModel.retryCommand
            Label { id: retry; anchors.centerIn: parent; text: Res.Get("PowerBI.Retry"); font: Style.action }
        }
    }
}
