import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// It shows only after a moment: a project that opens quickly does not make the screen flash. Until then nothing here
// moves, as each frame takes time from the opening.
Rectangle {
    id: root
    required property ProjectLoadingPageViewModel viewModel

    color: Style.scrim
    opacity: 0
    focus: true
    Keys.onEscapePressed: if (opacity === 1) cancel.click() // until it is seen, a second press was meant for the page before
    Timer { id: patience; interval: Style.normal; running: true; onTriggered: entrance.start() }
    NumberAnimation { id: entrance; target: root; property: "opacity"; to: 1; duration: Style.slow }

    Column {
        anchors.centerIn: parent
        visible: !patience.running
        width: Math.min(640, root.width - 2 * Style.gapPage)
        spacing: Style.gapL

        Image { anchors.horizontalCenter: parent.horizontalCenter; source: Style.mark; sourceSize { width: 112; height: 112 } }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            font: Style.title
            text: root.viewModel.action || Res.Get("Loading")
            onTextChanged: if (visible) change.restart()
            NumberAnimation on opacity { id: change; running: false; from: 0.4; to: 1; duration: Style.normal }
        }
        Progress { objectName: "progressBar"; anchors.horizontalCenter: parent.horizontalCenter; width: 360; value: root.viewModel.progressValue }
        Label { width: parent.width; height: Style.gapXL; horizontalAlignment: Text.AlignHCenter; elide: Text.ElideMiddle; color: Style.textSoft; text: root.viewModel.details }
        TextButton { id: cancel; anchors.horizontalCenter: parent.horizontalCenter; text: Res.Get("Cancel"); command: root.viewModel.cancelCommand }
    }
}
