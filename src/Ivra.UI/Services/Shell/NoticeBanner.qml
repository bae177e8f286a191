import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// High in the window, where it covers no tool. It needs no answer, and the page stays usable around it.
Card {
    id: root
    required property NoticeService notices

    width: Math.min(820, parent.width - 2 * Style.gapL)
    height: Math.max(Style.control, text.implicitHeight) + 2 * Style.gapM
    radius: Style.radiusDialog
    elevation: Style.floating

    InputShield { anchors.fill: parent }
    Icon { id: icon; x: Style.gapL; anchors.verticalCenter: parent.verticalCenter; name: "info"; color: Style.accent }
    Label {
        id: text
        anchors { left: icon.right; right: close.left; margins: Style.gapM; verticalCenter: parent.verticalCenter }
        text: root.notices.message
        color: Style.ink
        wrapMode: Text.Wrap
        maximumLineCount: 12
    }
    TextButton {
        id: close
        anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        overPaper: true
        text: Res.Get("Close")
        onClicked: root.notices.Dismiss()
    }
}
