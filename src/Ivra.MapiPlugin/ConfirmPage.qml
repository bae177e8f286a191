import QtQuick
import Ivra.Framework.UI
import Ivra.MapiPlugin

Item {
    id: root
    required property MapiViewModel viewModel

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width, 560)
        spacing: Style.gapL

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "attach_file"; size: 72; color: Style.accent }
        Label { width: parent.width; text: root.viewModel.filesCountString; font: Style.title; color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Label { width: parent.width; text: root.viewModel.readableSize; color: Style.inkSoft; horizontalAlignment: Text.AlignHCenter }
        TextButton {
            anchors.horizontalCenter: parent.horizontalCenter
            overPaper: true
            kind: TextButton.Primary
            icon: "send"
            text: Res.Get("ExportTarget.Mapi.Send")
            command: root.viewModel.sendCommand
        }
    }
}
