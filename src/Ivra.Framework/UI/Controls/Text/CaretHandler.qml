import QtQuick

// Puts the caret where a finger taps. Qt's editors get touch as a mouse, of which a window has only one: without
// this they would not answer while somebody else touches the screen.
TapHandler {
    required property var editor

    acceptedDevices: PointerDevice.TouchScreen
    onTapped: point => {
        editor.forceActiveFocus()
        editor.cursorPosition = editor.positionAt(point.position.x, point.position.y)
        InputMethod.show()
    }
}
