import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// Keeps touches from the page at once, but shows only after a moment: quick work does not make the screen flash.
Item {
    id: root
    required property LoadingDialogViewModel viewModel

    SequentialAnimation on opacity {
        NumberAnimation { from: 0; to: 0; duration: Style.normal }
        NumberAnimation { to: 1; duration: Style.normal }
    }

    DialogFrame {
        anchors.fill: parent
        title: root.viewModel.title

        Label { width: parent.width; visible: text !== ""; text: root.viewModel.message; color: Style.ink; wrapMode: Text.Wrap }
        Progress { objectName: "loadingProgress"; width: parent.width; overPaper: true; value: root.viewModel.fraction }
        Label { width: parent.width; visible: text !== ""; text: root.viewModel.details; color: Style.inkSoft; elide: Text.ElideMiddle }

        buttons: TextButton { overPaper: true; visible: root.viewModel.canCancel; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() }
    }
}
