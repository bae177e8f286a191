import QtQuick
import Ivra.Framework.UI

// A text box that wraps and grows with its text; given a height, it scrolls. On the board the mouse selects in it,
// while fingers and pens move its item.
BoardInteractiveElement {
    id: root
    property alias text: input.text
    property alias placeholder: hint.text
    property alias acceptsReturn: input.acceptsReturn
    property alias maxLength: input.maxLength
    property alias editing: input.focus
    property alias input: input
    property real minHeight: Style.control
    property string accessibleName: placeholder
    property bool overPaper: false
    property alias hasError: frame.hasError
    property alias color: input.color
    property alias softColor: hint.color
    property alias fill: frame.color
    property alias edge: frame.edge
    property alias accent: frame.accent
    signal edited
    signal accepted
    signal editingFinished

    implicitWidth: 360
    implicitHeight: Math.max(minHeight, input.implicitHeight)
    opacity: enabled ? 1 : Style.disabledOpacity
    keepsMouse: text !== ""
    onActiveFocusChanged: if (activeFocus) input.forceActiveFocus()

    FieldFrame { id: frame; anchors.fill: parent; overPaper: root.overPaper; active: input.activeFocus }
    ScrollArea {
        id: area
        anchors.fill: parent
        contentHeight: input.height
        interactive: root.takesInput && contentHeight > height
        overPaper: root.overPaper

        PlainEditor {
            id: input
            width: root.width
            height: Math.max(implicitHeight, root.height)
            containmentMask: root.inputMask
            padding: Style.gapM; topPadding: 15; bottomPadding: 15
            wrapMode: TextEdit.Wrap
            color: root.overPaper ? Style.ink : Style.text
            selectionColor: Style.legible(frame.accent, Style.text, 4.5)
            Accessible.name: root.accessibleName
            onEdited: root.edited()
            onAccepted: root.accepted()
            onEditingFinished: root.editingFinished()
            onCursorRectangleChanged: if (activeFocus) area.reveal(cursorRectangle.y, cursorRectangle.height)
        }
    }
    Label {
        id: hint
        x: input.padding; y: input.topPadding
        width: parent.width - 2 * x
        visible: input.length === 0 && input.preeditText === ""
        color: root.overPaper ? Style.inkSoft : Style.textSoft
        Accessible.ignored: true
    }
}
