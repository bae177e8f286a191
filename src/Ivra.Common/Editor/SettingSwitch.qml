import QtQuick
import Ivra.Framework.UI

Toggle {
    required property SettingViewModel setting

    x: -markInset
    width: parent?.width ?? 0
    text: setting.header
    checked: setting.value === true
    enabled: setting.isEditable
    onToggled: wanted => setting.value = wanted
}
