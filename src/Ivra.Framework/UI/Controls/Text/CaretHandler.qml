import QtQuick
import Ivra.Framework.UI

// Puts the caret where a finger taps. Qt's editors get touch as a mouse, of which a window has only one: without
// this they would not answer while somebody else touches the screen.
FingerTapHandler {
    required property var editor
    property bool selectsAllOnEntry: false // whatever brings the focus selects the text, but for a drag over a part of it
    readonly property bool hasKeyboard: editor.activeFocus
    property bool isLeft: true // and not only for another window
    property bool isEntering: false

    function selectAll() { editor.selectAll() }

    longPressThreshold: 60 // a slow or shaky finger taps as well
    dragThreshold: 20
    acceptedDevices: PointerDevice.TouchScreen | (selectsAllOnEntry ? PointerDevice.Mouse : 0)
    onHasKeyboardChanged: {
        if (!hasKeyboard) isLeft = editor.Window.active
        else if (isLeft && selectsAllOnEntry && !pressed) Qt.callLater(selectAll) // its owner may have another text for it
    }
    onPressedChanged: { // the editor takes the press after this
        if (pressed) isEntering = !editor.activeFocus
        editor.activeFocusOnPress = !pressed || point.device.type !== PointerDevice.TouchScreen // a finger may scroll the page
    }
    onTapped: point => {
        editor.forceActiveFocus()
        if (isEntering && selectsAllOnEntry) Qt.callLater(selectAll) // the editor has yet to see the release
        else if (point.device.type === PointerDevice.TouchScreen) editor.cursorPosition = editor.positionAt(point.position.x, point.position.y)
        InputMethod.show()
    }
}
