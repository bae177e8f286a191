import QtQuick
import Ivra.Framework.UI

// A mark and its text. It only shows `checked`: whoever owns the value changes it, on `toggled`.
Pressable {
    id: root
    property bool checked: false
    property alias text: caption.text
    property alias font: caption.font
    property alias mark: markPlace.data
    property int markWidth: Style.icon
    readonly property int markInset: 12 // a choice among texts is moved to the left by it
    property color color: overPaper ? Style.ink : Style.text // of the text
    property color accent: overPaper ? Style.accent : Style.chosen // fills the mark
    readonly property color edge: overPaper ? Style.paperEdge : Style.textSoft
    readonly property color markFill: accent
    readonly property color markInk: overPaper ? Style.text : Style.panelDeep
    signal toggled(bool checked)

    implicitWidth: caption.x + (text === "" ? 0 : caption.implicitWidth + markInset)
    implicitHeight: Math.max(Style.touch, caption.implicitHeight + Style.gapM)
    pressedScale: 1
    accessibleName: text
    Accessible.role: Accessible.CheckBox
    Accessible.checkable: true
    Accessible.checked: checked
    Accessible.onToggleAction: click()
    onClicked: toggled(!checked)

    Item { id: markPlace; x: root.markInset; width: root.markWidth; height: parent.height }
    Label {
        id: caption
        x: root.markWidth + 2 * root.markInset
        anchors.verticalCenter: parent.verticalCenter
        width: root.width - x
        font: Style.action
        color: root.color
        wrapMode: Text.Wrap
        Accessible.ignored: true
    }
}
