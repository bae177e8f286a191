import QtQuick
import Ivra.Framework.UI

// One line of text, and below it what is wrong with it.
BoardInteractiveElement {
    id: root
    property alias text: input.text
    property alias placeholder: hint.text
    property alias icon: glyph.name
    property alias error: message.text
    property alias editing: input.focus
    property alias selectsAllOnEntry: caret.selectsAllOnEntry
    property alias input: input // for echoMode, validator, maximumLength and the like
    property string accessibleName: placeholder
    property real roomBelow: 0 // for what opens there: the keyboard on the screen leaves it free if it can
    property bool overPaper: false
    property bool hasError: error !== ""
    property alias color: input.color
    property alias softColor: hint.color
    property alias fill: frame.color
    property alias edge: frame.edge
    property alias accent: frame.accent
    property alias danger: frame.danger
    signal edited
    signal accepted
    signal editingFinished

    // The caret goes to the front: there, the keyboard on the screen begins with a capital.
    function selectAll() { input.select(text.length, 0) }

    implicitWidth: 360
    implicitHeight: Style.control + (error === "" ? 0 : Style.gapS + message.height)
    opacity: enabled ? 1 : Style.disabledOpacity
    keepsMouse: text !== ""
    onActiveFocusChanged: if (activeFocus) input.forceActiveFocus()

    FieldFrame { id: frame; width: parent.width; height: Style.control; overPaper: root.overPaper; active: input.activeFocus; hasError: root.hasError }
    Icon { id: glyph; x: Style.gapM; anchors.verticalCenter: frame.verticalCenter; color: hint.color }
    TextInput {
        id: input
        readonly property bool sharesPagingKeys: true // with the document that was touched last
        anchors { fill: frame; leftMargin: root.icon === "" ? Style.gapM : Style.touch; rightMargin: Style.gapM }
        containmentMask: root.inputMask
        verticalAlignment: Text.AlignVCenter
        clip: true
        activeFocusOnTab: true
        selectByMouse: true
        font: Style.body
        color: root.overPaper ? Style.ink : Style.text
        selectionColor: Style.legible(frame.accent, Style.text, 4.5)
        selectedTextColor: Style.text
        Accessible.role: Accessible.EditableText
        Accessible.name: root.accessibleName
        Accessible.description: root.error
        Accessible.passwordEdit: echoMode !== TextInput.Normal
        Keys.onReleased: event => event.accepted = event.matches(StandardKey.Paste) // not for the board as well
        onTextEdited: {
            // Pasted lines would stand without a gap: of "Main Street 5" and "8001 Zurich" the 5 would be 58001.
            const line = text.replace(/[\r\n]+$/, "").replace(/[\r\n]+/g, " ")
            // Japanese input methods write wide digits, and Arabic and Persian keyboards their own.
            const digits = () => line.normalize("NFKC").replace(/[\u0660-\u0669\u06f0-\u06f9]/g, digit => digit.charCodeAt(0) % 16)
            const plain = inputMethodHints & Qt.ImhDigitsOnly ? digits() : line
            if (text !== plain) {
                const behind = length - cursorPosition
                PropertyWriter.Write(input, "text", plain) // An assignment would end a binding.
                cursorPosition = length - behind
            }
            root.edited()
        }
        onAccepted: root.accepted()
        onEditingFinished: root.editingFinished()
        CaretHandler { id: caret; editor: input; enabled: root.takesInput }
    }
    Label {
        id: hint
        anchors.fill: input
        verticalAlignment: Text.AlignVCenter
        visible: input.displayText === ""
        color: root.overPaper ? Style.inkSoft : Style.textSoft
        Accessible.ignored: true
    }
    Label {
        id: message
        y: Style.control + Style.gapS
        width: parent.width
        wrapMode: Text.Wrap
        font: Style.caption
        color: frame.danger
    }
}
