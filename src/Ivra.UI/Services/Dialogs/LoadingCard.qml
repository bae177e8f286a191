import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// High in the window, for work beside which people go on. Quick work does not show it.
Card {
    id: root
    required property LoadingDialogViewModel viewModel

    radius: Style.radiusDialog
    elevation: Style.floating
    enabled: opacity > 0
    SequentialAnimation on opacity {
        running: root.visible
        NumberAnimation { from: 0; to: 0; duration: 1000 }
        NumberAnimation { to: 1; duration: Style.normal }
    }

    InputShield { anchors.fill: parent }
    Column {
        anchors { left: parent.left; leftMargin: Style.gapL; right: cancel.left; rightMargin: Style.gapL; verticalCenter: parent.verticalCenter }
        spacing: Style.gapS
        Label { width: parent.width; text: root.viewModel.title; font: Style.action; color: Style.ink; elide: Text.ElideRight }
        Label { width: parent.width; visible: text !== ""; text: root.viewModel.message; font: Style.caption; color: Style.inkSoft; elide: Text.ElideMiddle }
        Progress { width: parent.width; overPaper: true; value: root.viewModel.fraction }
    }
    TextButton {
        id: cancel
        anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        overPaper: true
        visible: root.viewModel.canCancel
        text: Res.Get("Cancel")
        onClicked: root.viewModel.Dismiss()
    }
}
