import QtQuick
import Ivra.Framework.UI

// Puts the caret where a finger taps. Qt's editors get touch as a mouse, of which a window has only one: without
// this they would not answer while somebody else touches the screen.
FingerTapHandler {
    required property var editor
    property bool selectsAllOnEntry: false // the tap that brings the focus selects the text instead
    property bool isEntering: false

    acceptedDevices: PointerDevice.TouchScreen
    onPressedChanged: if (pressed) isEntering = !editor.activeFocus // the editor takes the press after this
    onTapped: point => {
        editor.forceActiveFocus()
        if (isEntering && selectsAllOnEntry) Qt.callLater(() => editor.selectAll()) // the editor has yet to see the release
        else editor.cursorPosition = editor.positionAt(point.position.x, point.position.y)
        InputMethod.show()
    }
}
