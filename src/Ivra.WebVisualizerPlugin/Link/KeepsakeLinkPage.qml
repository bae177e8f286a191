pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.WebVisualizerPlugin

ScrollArea {
    id: root
    required property KeepsakeLinkViewModel viewModel

    overPaper: true
    contentHeight: column.y + column.height

    Column {
        id: column
        y: Math.max(0, (root.height - height) / 2)
        width: root.width
        spacing: Style.gapS

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "check_circle"; size: 72; color: Style.success }
        Label { width: parent.width; text: Res.Get("ExportTarget.WebShare.LinkReady"); font: Style.heading; color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Column {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.viewModel.hasPassword
            Label { anchors.horizontalCenter: parent.horizontalCenter; text: Res.Get("ExportTarget.WebShare.LinkPassword"); font: Style.label; color: Style.inkSoft }
            Label { objectName: "linkPassword"; anchors.horizontalCenter: parent.horizontalCenter; text: root.viewModel.password; font: Style.title; color: Style.ink }
        }
        Item { width: 1; height: Style.gapS }
        Repeater {
            model: root.viewModel.keepsakeActions

            ListRow {
                required property KeepsakeLinkActionViewModel modelData
                width: column.width
                overPaper: true
                fill: Style.paperWash
                icon: modelData.icon
                text: modelData.name
                details: modelData.toast || modelData.description
                trailingIcon: modelData.toast ? "check" : "chevron_right"
                command: modelData.command
            }
        }
    }
}
