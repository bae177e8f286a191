import QtQuick
import Ivra.Framework.UI

// Written once the keyboard leaves it. The page takes the keyboard away before anything else happens to the item.
Column {
    id: root
    required property SettingViewModel setting
    property bool overPaper: false
    property string header: setting.header
    property string accessibleName: header
    property alias placeholder: field.placeholder
    property bool isTyped: false

    function show() { field.text = setting.valueAsString }

    width: parent?.width ?? 0
    spacing: Style.gapS
    Component.onCompleted: show()

    Label { width: parent.width; visible: text !== ""; text: root.header; font: Style.caption; color: root.overPaper ? Style.inkSoft : Style.textSoft; wrapMode: Text.Wrap; Accessible.ignored: true }
    TextField {
        id: field
        width: parent.width
        overPaper: root.overPaper
        accessibleName: root.accessibleName
        selectsAllOnEntry: true
        onEdited: root.isTyped = true
        onEditingFinished: {
            if (!root.isTyped) return
            root.isTyped = false
            root.setting.valueAsString = text
        }
    }
    Connections {
        target: root.setting
        function onValueAsStringChanged() { if (!root.isTyped) root.show() }
    }
}
