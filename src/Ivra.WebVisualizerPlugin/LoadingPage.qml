import QtQuick
import Ivra.Framework.UI
import Ivra.WebVisualizerPlugin

Item {
    id: root
    required property WebVisualizerViewModel viewModel

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width, 560)
        spacing: Style.gapL

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "cloud_upload"; size: 72; color: Style.accent }
        Label {
            width: parent.width
            text: Res.Get(root.viewModel.isPolling ? "ExportTarget.WebShare.Polling" : "ExportTarget.WebShare.Uploading")
            color: Style.ink
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
        Progress { objectName: "uploadProgress"; width: parent.width; overPaper: true; value: root.viewModel.isPolling ? -1 : root.viewModel.progress }
        Label { width: parent.width; visible: text !== ""; text: root.viewModel.sizeWarning; font: Style.label; color: Style.inkSoft; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Style.gapM

            TextButton { overPaper: true; text: Res.Get("ExportTarget.WebShare.Cancel"); command: root.viewModel.cancelOperationCommand }
            TextButton {
                visible: root.viewModel.canHideUpload
                overPaper: true
                kind: TextButton.Primary
                text: Res.Get("ExportTarget.WebShare.ContinuePresentation")
                command: root.viewModel.hideUploadCommand
            }
        }
    }
}
