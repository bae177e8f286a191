import QtQml
import QtQuick.VirtualKeyboard
import QtQuick.VirtualKeyboard.Settings

// Makes the input context of Qt's virtual keyboard, and then tells that what it has to know before it is shown.
QtObject {
    property string locale
    readonly property var context: InputContext

    onLocaleChanged: {
        VirtualKeyboardSettings.styleName = "kova"
        VirtualKeyboardSettings.activeLocales = [locale]
        VirtualKeyboardSettings.locale = locale
        VirtualKeyboardSettings.defaultInputMethodDisabled = true // it would look for dictionaries
        if ("visibleFunctionKeys" in VirtualKeyboardSettings) // since Qt 6.6: a second key that hides it, and a dead one
            VirtualKeyboardSettings["visibleFunctionKeys"] = 0
    }
}
