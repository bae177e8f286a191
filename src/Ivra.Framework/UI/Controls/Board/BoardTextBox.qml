pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// Text on a board item: a plain label until a tap or getFocus() turns it into an editor. While it is empty it lets
// touches through to its item, unless enableFocusByTouch is set.
PressArea {
    id: root
    property string text
    property bool isFocused: false
    property bool enableFocusByTouch: false
    property bool acceptsReturn: false
    property bool isSpellCheckEnabled: false
    property int maxLength: 2147483647
    property int caretPosition: -1 // where the caret stands when an edit begins; at the end for -1
    property int textAlignment: Text.AlignHCenter
    property int verticalAlignment: Text.AlignTop
    property int textWrapping: Text.NoWrap
    property real textblockInnerMargin: 0
    property font font: Style.body
    property color color: Style.ink
    property color selectionHighlightColor: Style.alpha(Style.accent, 0.3)
    property string accessibleName: text
    signal edited(string text)
    signal accepted // Return, in a single line
    signal boardTextboxGotFocus

    // Undefined stands for the side on which each line's own script begins.
    readonly property var side: textAlignment === Text.AlignLeft ? undefined : textAlignment
    readonly property alias effectiveAlignment: label.effectiveHorizontalAlignment // that of its first line
    readonly property bool hasRightToLeft: /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/.test(text)

    function getFocus() { PropertyWriter.Write(root, "isFocused", true) }
    function releaseFocus() { PropertyWriter.Write(root, "isFocused", false) }

    // A Text that wraps takes all its lines together for its width.
    function longestLine(): real { return Math.ceil(Math.max(...text.split("\n").map(line => metrics.advanceWidth(line)))) + 2 * textblockInnerMargin }
    implicitWidth: (text.includes("\n") ? Math.min(label.implicitWidth, longestLine()) : label.implicitWidth) + 2 // room for the caret
    implicitHeight: label.implicitHeight
    isHitTestVisible: enableFocusByTouch || isFocused || text !== ""
    keepsTouch: isFocused
    acceptsPen: false
    Accessible.role: Accessible.EditableText
    Accessible.name: accessibleName
    Accessible.onPressAction: click()
    onClicked: { getFocus(); boardTextboxGotFocus() }

    FontMetrics { id: metrics; font: root.font }
    Label {
        id: label
        anchors.fill: parent
        visible: !root.isFocused && !root.hasRightToLeft
        text: root.text
        font: root.font
        color: root.color
        padding: root.textblockInnerMargin
        horizontalAlignment: root.side
        verticalAlignment: root.verticalAlignment
        wrapMode: root.textWrapping
        elide: Text.ElideNone
        Accessible.ignored: true
    }
    Column { // One label would write all lines in the direction of the first, and on its side.
        y: root.verticalAlignment === Text.AlignTop ? root.textblockInnerMargin
            : (root.height - height) / (root.verticalAlignment === Text.AlignVCenter ? 2 : 1)
        x: root.textblockInnerMargin
        width: root.width - 2 * x
        Repeater {
            model: root.hasRightToLeft && !root.isFocused ? root.text.split("\n") : []
            Label {
                required property string modelData
                width: parent.width
                text: modelData
                font: root.font
                color: root.color
                horizontalAlignment: root.side
                wrapMode: root.textWrapping
                elide: Text.ElideNone
                Accessible.ignored: true
            }
        }
    }
    Repeater { // Qt 6.4's Loader refuses a bound component.
        model: root.isFocused ? 1 : 0
        PlainEditor {
            readonly property string wanted: root.text
            function placeCaret() { cursorPosition = root.caretPosition < 0 ? length : Math.min(root.caretPosition, length) }
            function follow() { // somebody else has changed the text: the caret stays behind the same words
                const before = text.slice(0, cursorPosition)
                const stays = text !== "" && wanted.startsWith(before)
                text = wanted
                if (stays) cursorPosition = before.length
                else placeCaret()
            }
            onWantedChanged: if (text !== wanted) follow()
            width: root.width
            height: root.height
            containmentMask: root.inputMask
            font: root.font
            color: root.color
            selectionColor: root.selectionHighlightColor
            selectedTextColor: root.color
            padding: root.textblockInnerMargin
            horizontalAlignment: root.side
            verticalAlignment: root.verticalAlignment
            wrapMode: root.textWrapping
            acceptsReturn: root.acceptsReturn
            maxLength: root.maxLength
            inputMethodHints: root.isSpellCheckEnabled ? Qt.ImhNone : Qt.ImhNoPredictiveText
            Accessible.name: root.accessibleName
            Keys.onEscapePressed: root.releaseFocus()
            onAccepted: { root.releaseFocus(); root.accepted() }
            onEditingFinished: if (!focus) root.releaseFocus() // a dialog gives the keyboard back, or another window
            onActiveFocusChanged: if (activeFocus) InputMethod.show()
            onEdited: if (text !== root.text) { PropertyWriter.Write(root, "text", text); root.edited(text) }
            Component.onCompleted: {
                text = root.text
                placeCaret()
                forceActiveFocus()
            }
        }
    }
}
