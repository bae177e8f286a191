import QtQuick
import Ivra.Framework.UI

// The bare editor inside the text boxes that wrap.
TextEdit {
    id: root
    property bool acceptsReturn: false
    property int maxLength: 2147483647
    readonly property bool sharesPagingKeys: true // with the document that was touched last
    signal edited
    signal accepted

    function answerReturn(event: KeyEvent) {
        event.accepted = !acceptsReturn
        if (!acceptsReturn) accepted()
    }

    // What came in last lies before the caret, and is what has to go.
    function keepRules() {
        const lineBreak = acceptsReturn ? -1 : text.indexOf("\n")
        const excess = Math.min(length - maxLength, cursorPosition)
        if (lineBreak >= 0) remove(lineBreak, length)
        else if (excess > 0) remove(cursorPosition - excess, cursorPosition)
        else edited()
    }

    textFormat: TextEdit.PlainText
    font: Style.body
    selectByMouse: true
    selectionColor: Style.accent
    selectedTextColor: Style.text
    activeFocusOnTab: true
    Accessible.role: Accessible.EditableText
    Accessible.multiLine: acceptsReturn
    Keys.onReturnPressed: event => answerReturn(event)
    Keys.onEnterPressed: event => answerReturn(event)
    Keys.onReleased: event => event.accepted = event.matches(StandardKey.Paste) // not for the board as well
    Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    onTextChanged: {
        LineDirections.Separate(textDocument)
        if (!activeFocus) return
        keepRules()
        if (!InputMethod.visible) RowFocus.ShowCaret(root) // or the keyboard on the screen would move with each line
    }
    Component.onCompleted: LineDirections.Separate(textDocument)

    CaretHandler { editor: root; enabled: !root.containmentMask }
}
