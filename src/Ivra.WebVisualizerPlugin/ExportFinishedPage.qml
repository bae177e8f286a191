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

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "check_circle"; size: 72; color: Style.success }
        Label { width: parent.width; text: Res.Get("ExportTarget.WebShare.UploadSuccess"); color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Style.gapM

            TextButton {
                visible: root.viewModel.canShowMemoryDashboard
                overPaper: true
                text: Res.Get("ExportTarget.WebShare.ManagementMemoryDashboard")
                command: root.viewModel.showMemoryDashboardCommand
            }
            TextButton { overPaper: true; kind: TextButton.Primary; text: Res.Get("ExportTarget.WebShare.Close"); command: root.viewModel.closeCommand }
        }
    }
}
