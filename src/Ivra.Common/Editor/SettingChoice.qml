import QtQuick
import Ivra.Framework.UI

Column {
    id: root
    required property SettingViewModel setting
    property bool overPaper: false

    width: parent?.width ?? 0
    spacing: Style.gapS

    Label { width: parent.width; visible: text !== ""; text: root.setting.header; font: Style.caption; color: root.overPaper ? Style.inkSoft : Style.textSoft; wrapMode: Text.Wrap; Accessible.ignored: true }
    DropDown {
        width: parent.width
        overPaper: root.overPaper
        accessibleName: root.setting.header
        model: root.setting.choices
        currentIndex: root.setting.selectedIndex
        onChosen: index => root.setting.selectedIndex = index
    }
}
