import QtQuick
import Ivra.Framework.UI

// Dims the page and asks one thing: a title, the content, and the buttons with the main one last.
// In a low window the content scrolls.
Rectangle {
    id: root
    property alias title: heading.text
    property alias buttons: buttonRow.data
    property int cardWidth: 680
    // What a keyboard on the screen leaves free.
    readonly property real roomAbove: InputMethod.visible && InputMethod.keyboardRectangle.height > 0 ? InputMethod.keyboardRectangle.y : height
    default property alias content: body.data

    color: Style.scrim
    Accessible.role: Accessible.Dialog
    Accessible.name: title
    NumberAnimation on opacity { from: 0; to: 1; duration: Style.normal }

    InputShield { anchors.fill: parent }
    Card {
        anchors.horizontalCenter: parent.horizontalCenter
        y: (root.roomAbove - height) / 2
        width: Math.min(root.cardWidth, root.width - 2 * Style.gapL)
        height: column.height + 2 * Style.gapXL
        radius: Style.radiusDialog
        elevation: Style.floating
        NumberAnimation on scale { from: 0.96; to: 1; duration: Style.normal; easing.type: Style.easing }

        Column {
            id: column
            x: Style.gapXL; y: Style.gapXL
            width: parent.width - 2 * Style.gapXL
            spacing: Style.gapL
            Label { id: heading; width: parent.width; visible: text !== ""; font: Style.title; color: Style.ink; wrapMode: Text.Wrap }
            ScrollArea {
                readonly property real room: root.roomAbove - heading.height - buttonRow.height - 2 * Style.gapXL - 4 * Style.gapL
                width: parent.width + Style.gapM // its indicator lies beside the content
                height: Math.min(body.height, Math.max(Style.row, room))
                contentHeight: body.height
                overPaper: true
                Column { id: body; width: column.width; spacing: Style.gapL }
            }
            Row { id: buttonRow; anchors.right: parent.right; spacing: Style.gapM }
        }
    }
    UnreadShield { anchors.fill: parent }
}
