import QtQuick
import Ivra.Framework.UI
import Ivra.UI

ItemView {
    id: root
    required property ActivitiesLinkViewModel viewModel

    isInitialized: true
    color: Style.legible(viewModel.theme.darkColor, Style.text, 7)

    Column {
        anchors { centerIn: parent; verticalCenterOffset: Style.gapM * scale } // clear of the board's buttons
        width: 380
        scale: Math.min(root.width, root.height) / 480
        spacing: Style.gapXS

        ImageEx {
            objectName: "qrCode"
            anchors.horizontalCenter: parent.horizontalCenter
            width: 270; height: width
            radius: Style.radiusControl
            source: root.viewModel.qrCode
        }
        BoardButton {
            width: parent.width
            height: Style.control
            accessibleName: link.text
            command: root.viewModel.copySessionUriCommand

            Label {
                id: link
                anchors.fill: parent
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                text: root.viewModel.friendlySessionUri
                font: Style.heading
                fontSizeMode: Text.HorizontalFit
            }
        }
        TextButton {
            objectName: "copyButton"
            anchors.horizontalCenter: parent.horizontalCenter
            acceptsPen: false
            icon: root.viewModel.isCopied ? "check" : "content_copy"
            text: Res.Get(root.viewModel.isCopied ? "Activities.Dashboard.Copied" : "Activities.Dashboard.CopyLink")
            command: root.viewModel.copySessionUriCommand
        }
    }
}
