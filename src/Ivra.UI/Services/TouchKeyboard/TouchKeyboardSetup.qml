import QtQml
import QtQuick.VirtualKeyboard
import QtQuick.VirtualKeyboard.Settings

// What Qt's virtual keyboard has to know before it is shown.
QtObject {
    required property string locale
    readonly property var context: InputContext // makes it

    Component.onCompleted: {
        VirtualKeyboardSettings.styleName = "kova"
        VirtualKeyboardSettings.locale = locale
        VirtualKeyboardSettings.defaultInputMethodDisabled = true // it would look for dictionaries
    }
}
