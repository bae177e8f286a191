import QtQuick
import Ivra.Framework.UI

// An entry of a list or menu: icon, name and an optional second line.
Pressable {
    id: root
    property alias icon: glyph.name
    property alias text: name.text
    property alias details: second.text
    property alias trailingIcon: trailing.name
    property alias font: name.font
    property alias lines: name.maximumLineCount
    property alias showsIcon: glyph.visible
    property real iconRoom: Style.icon // wider where something else may stand in the icon's place
    property bool selected: false
    readonly property color foreground: overPaper ? Style.ink : Style.text
    readonly property color soft: overPaper ? Style.inkSoft : selected ? Style.text : Style.textSoft

    implicitWidth: 280
    implicitHeight: Math.max(details === "" ? Style.touch : Style.row, texts.height + 2 * Style.gapS)
    fill: !selected ? "transparent" : overPaper ? Style.paperChosen : Style.washStrong
    pressedScale: 1
    accessibleName: text
    Accessible.role: Accessible.ListItem
    Accessible.description: details
    Accessible.selected: selected

    Plate {
        anchors.verticalCenter: parent.verticalCenter
        visible: root.selected && !root.overPaper
        width: 4; height: parent.height - 2 * Style.gapM; radius: 2
        color: Style.glow
    }
    Icon {
        id: glyph
        x: Style.gapM + (root.iconRoom - width) / 2
        anchors.verticalCenter: parent.verticalCenter
        color: !root.selected ? root.soft : root.overPaper ? Style.accentDeep : Style.text
    }
    Column {
        id: texts
        anchors {
            left: parent.left; leftMargin: glyph.name === "" ? Style.gapM : root.iconRoom + 2 * Style.gapM
            right: parent.right; rightMargin: trailing.name === "" ? Style.gapS : Style.icon + Style.gapM
            verticalCenter: parent.verticalCenter
        }
        spacing: 2
        // Whatever their script, they stand beside the icon.
        Label { id: name; width: parent.width; horizontalAlignment: Text.AlignLeft; font: Style.action; color: root.foreground; maximumLineCount: 1; wrapMode: maximumLineCount > 1 ? Text.Wrap : Text.NoWrap }
        Label {
            id: second
            width: parent.width
            horizontalAlignment: Text.AlignLeft
            visible: text !== ""
            font: Style.caption
            color: root.soft
            elide: text.startsWith("/") ? Text.ElideLeft : Text.ElideRight // paths begin alike
        }
    }
    Icon {
        id: trailing
        anchors { right: parent.right; rightMargin: root.overPaper ? Style.gapM : Style.gapS; verticalCenter: parent.verticalCenter }
        color: root.overPaper && root.selected ? Style.accentDeep : root.soft
    }
}
