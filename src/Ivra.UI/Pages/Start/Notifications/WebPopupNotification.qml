import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

Rectangle {
    id: root
    required property WebPopupNotificationViewModel viewModel

    color: Style.scrim
    visible: opacity > 0

    NumberAnimation on opacity { running: root.viewModel.isClosing; to: 0; duration: Style.normal; onFinished: root.viewModel.OnClosed() }
    InputShield { anchors.fill: parent }
    Card {
        id: frame
        readonly property int edge: 2

        anchors.centerIn: parent
        width: Math.min(root.viewModel.webViewSize.width + 2 * edge, root.width - 2 * (Style.control + Style.gapL))
        height: Math.min(root.viewModel.webViewSize.height + 2 * edge, root.height - 2 * Style.gapL)
        radius: edge
        elevation: Style.floating
        color: root.viewModel.color

        WebPage {
            anchors { fill: parent; margins: frame.edge }
            opacity: root.viewModel.isLoading ? 0 : 1
            backgroundColor: root.viewModel.color
            script: root.viewModel.script
            Component.onCompleted: open(root.viewModel.source, root.viewModel.content)
            onLoaded: root.viewModel.OnNavigationCompleted()
            onFailed: reason => root.viewModel.OnNavigationFailed(reason)
            onMessage: (origin, name, text) => root.viewModel.OnMessage(origin, name, text)
        }
        Progress { anchors.centerIn: parent; visible: root.viewModel.isLoading; overPaper: Qt.colorEqual(frame.color, Style.paper) }
    }
    RoundButton {
        objectName: "closeButton"
        anchors { left: frame.right; leftMargin: Style.gapM; top: frame.top }
        visible: !root.viewModel.disableClose
        icon: "close"
        accessibleName: Res.Get("Close")
        command: root.viewModel.closeCommand
    }
}
