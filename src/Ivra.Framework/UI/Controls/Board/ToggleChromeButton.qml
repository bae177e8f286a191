import QtQuick
import Ivra.Framework.UI

ChromeButton {
    property bool isChecked: false
    property color checkedColor: buttonTheme ? buttonTheme.baseColor : "gray"
    property color uncheckedColor: buttonTheme ? buttonTheme.mediumDarkColor : "black"

    baseColor: isChecked ? checkedColor : uncheckedColor
    highlight: isChecked
    Accessible.checkable: true
    Accessible.checked: isChecked
}
