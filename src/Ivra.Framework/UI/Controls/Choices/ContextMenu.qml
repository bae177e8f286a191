import QtQuick
import Ivra.Framework.UI

// Opens by a long press on the button, or by the right mouse button; and by the keyboard's menu key, if the button says
// `Keys.forwardTo` this menu.
CommandMenu {
    id: root
    required property Pressable button

    signal requested // answered by show()

    Component.onCompleted: {
        button.longPressDurationMs = 500
        button.isLongPressEnabled = true
    }
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Menu || event.key === Qt.Key_F10 && event.modifiers === Qt.ShiftModifier
        if (event.accepted) requested()
    }

    TapHandler {
        acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
        acceptedButtons: Qt.RightButton
        onTapped: root.requested()
    }
    Connections {
        target: root.button
        function onLongPress() {
            root.requested()
            if (!root.menu) return
            root.button.Cancel() // so that the release is no tap
            root.button.Restore()
        }
    }
}
