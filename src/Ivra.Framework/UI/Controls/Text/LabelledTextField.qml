pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// A text field as forms have it: a header above, and below it what is wrong. Typing leaves a binding of `text` alone.
// It says nothing when it is destroyed: whoever stores the text keeps what `edited` told last.
Column {
    id: root
    property string text
    property string header
    property string placeholder
    property string error
    property string accessibleName: header !== "" ? header : placeholder
    property bool multiline: false // wraps, grows, and takes Return
    property real minHeight: Style.control
    // For a number. All else is taken out again, and `refused` tells, but for decimal marks: without them, 12.50 would be 1250.
    property bool digitsOnly: false
    property bool takesMinus: false // beside the digits
    // Which keyboard comes up for a single line.
    property int inputMethodHints: digitsOnly ? Qt.ImhDigitsOnly | (takesMinus ? Qt.ImhFormattedNumbersOnly : 0) : Qt.ImhNone
    property bool selectsAllOnEntry: false // in a single line: what is typed then replaces what was there
    property bool overPaper: false
    property color color: overPaper ? Style.ink : Style.text
    property color softColor: overPaper ? Style.inkSoft : Style.textSoft
    property color fill: overPaper ? Style.paper : Style.wash
    property color edge: overPaper ? Style.paperEdge : Style.alpha(Style.text, 0.45)
    property color accent: overPaper ? Style.accent : Style.glow
    property color danger: overPaper ? Style.danger : Style.dangerOnDark
    property var field: null // the `TextField` or `TextBoxEx`
    readonly property bool hasKeyboard: field?.input.activeFocus ?? false
    property bool editing: false // also while somebody only looks at another window
    signal edited(string text)
    signal refused
    signal accepted // Return, in a single line
    signal editingFinished // also when the keyboard goes elsewhere

    function getFocus() { field.input.forceActiveFocus(); InputMethod.show() }

    function take(input: Item) {
        const clean = takesMinus ? /^-?[0-9.,]*$/ : /^[0-9.,]*$/
        if (digitsOnly && !clean.test(input.text)) {
            // "−5", "kr -5", "Loss (kr 5)", "5,00-" and "5.000-" are pasted debts; "Profit (kr) 5", "Net-profit 5" and "5.-" are none.
            const isDebt = /^\s*[-−–(][^0-9)]*([0-9]|$)|^[^0-9]*([-−–(][.,]?|\s[-−–(]\S[^0-9)]*)[0-9]/.test(input.text)
                || /[0-9][.,'’\s][0-9]{2,3}[-−–](?![0-9])/.test(input.text)
            const sign = takesMinus && isDebt ? "-" : ""
            const others = /[^0-9.,]/g
            const before = sign + input.text.slice(0, input.cursorPosition).replace(others, "")
            input.text = sign + input.text.replace(others, "")
            input.cursorPosition = before.length
            refused()
        }
        if (input.text === text) return
        PropertyWriter.Write(root, "text", input.text)
        edited(text)
    }
    function followKeyboard() { if (Window.active) editing = hasKeyboard }
    onHasKeyboardChanged: followKeyboard()
    Window.onActiveChanged: followKeyboard()
    // Only what differs: the caret stays.
    function show() { if (field && field.input.text !== text) field.input.text = text }
    onTextChanged: show()

    width: 360
    spacing: Style.gapS

    Label {
        width: parent.width
        visible: text !== ""
        text: root.header
        wrapMode: Text.Wrap
        font: Style.label
        color: root.color
        Accessible.ignored: true
    }
    Repeater {
        model: root.multiline ? 0 : 1
        TextField {
            id: line
            width: root.width
            overPaper: root.overPaper
            placeholder: root.placeholder
            accessibleName: root.accessibleName
            error: root.error
            selectsAllOnEntry: root.selectsAllOnEntry
            color: root.color; softColor: root.softColor; fill: root.fill; edge: root.edge; accent: root.accent; danger: root.danger
            input.inputMethodHints: root.inputMethodHints
            onEdited: root.take(input)
            onAccepted: root.accepted()
            onEditingFinished: root.editingFinished()
            Component.onCompleted: { root.field = line; root.show() }
        }
    }
    Repeater {
        model: root.multiline ? 1 : 0
        TextBoxEx {
            id: box
            width: root.width
            minHeight: root.minHeight
            acceptsReturn: true
            overPaper: root.overPaper
            placeholder: root.placeholder
            accessibleName: root.accessibleName
            hasError: root.error !== ""
            color: root.color; softColor: root.softColor; fill: root.fill; edge: root.edge; accent: root.accent
            onEdited: root.take(input)
            onEditingFinished: root.editingFinished()
            Component.onCompleted: { root.field = box; root.show() }
        }
    }
    Label {
        width: parent.width
        visible: root.multiline && text !== ""
        text: root.error
        wrapMode: Text.Wrap
        font: Style.caption
        color: root.danger
    }
}
