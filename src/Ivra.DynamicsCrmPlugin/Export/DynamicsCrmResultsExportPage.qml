import QtQuick
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

ScrollArea {
    id: root
    required property DynamicsCrmExportViewModel viewModel

    overPaper: true
    contentHeight: column.y + column.height

    Column {
        id: column
        x: (root.width - width) / 2
        y: Math.max(0, (root.height - height) / 2)
        width: Math.min(root.width, 560)
        spacing: Style.gapL

        Icon {
            objectName: "feedbackIcon"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !root.viewModel.isLoading
            name: root.viewModel.fontIcon
            size: 72
            color: Style.legible(root.viewModel.theme.darkColor, Style.paper, 4.6)
        }
        Label { objectName: "result"; width: parent.width; text: root.viewModel.uiMessage; color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Progress { objectName: "loading"; width: parent.width; overPaper: true; visible: root.viewModel.isLoading }
        Label { objectName: "details"; width: parent.width; visible: text !== ""; text: root.viewModel.details; font: Style.label; color: Style.inkSoft; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Label {
            width: parent.width
            visible: root.viewModel.isLoading && root.viewModel.stopsWhenLeft
            text: Res.Get("ExportTarget.Dynamics.StopsWhenLeft")
            font: Style.caption
            color: Style.inkSoft
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
        TextButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: String(root.viewModel.opportunityUri) !== ""
            overPaper: true
            icon: "open_in_new"
            text: root.viewModel.hyperlinkName
            command: root.viewModel.openOpportunityCommand
        }
    }
}
