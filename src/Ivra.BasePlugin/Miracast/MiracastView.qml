import QtQuick
import Ivra.Framework.UI
import Ivra.BasePlugin

LiveView {
    id: root
    required property MiracastViewModel viewModel

    live: viewModel
    icon: "cast"

    Row {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; margins: Style.gapM }
        visible: root.viewModel.isConnecting
        spacing: Style.gapM

        TextButton {
            acceptsPen: false
            text: Res.Get("Miracast.Authorize.Reject")
            onClicked: root.viewModel.Reject()
        }
        TextButton {
            acceptsPen: false
            kind: TextButton.Primary
            text: Res.Get("Miracast.Authorize.Accept")
            onClicked: root.viewModel.Accept()
        }
    }
}
