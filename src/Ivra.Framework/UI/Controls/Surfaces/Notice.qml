import QtQuick
import Ivra.Framework.UI

// What an empty place or a failure says: an icon, one sentence, and perhaps what to do about it.
Column {
    id: root
    property alias icon: glyph.name
    property alias text: sentence.text
    property alias advice: second.text
    property bool isError: false
    property bool overPaper: false
    readonly property color soft: overPaper ? Style.inkSoft : Style.textSoft

    width: 360
    spacing: Style.gapS

    Icon {
        id: glyph
        anchors.horizontalCenter: parent.horizontalCenter
        name: root.isError ? "error_outline" : "inbox"
        size: Style.iconLarge
        color: !root.isError ? root.soft : root.overPaper ? Style.danger : Style.dangerOnDark
    }
    Label { id: sentence; width: parent.width; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; color: root.soft }
    Label { id: second; width: parent.width; visible: text !== ""; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; font: Style.caption; color: root.soft }
}
