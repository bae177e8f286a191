import QtQuick
import Ivra.Framework.UI

// One out of a list. It only shows `currentIndex`: whoever owns the value changes it, on `chosen`.
Pressable {
    id: root
    property var model: []
    property alias textRole: menu.textRole
    property alias currentIndex: menu.currentIndex
    property string placeholder
    readonly property string currentText: menu.textOf(model[currentIndex])
    signal chosen(int index)

    implicitWidth: 280
    implicitHeight: Style.control
    pressedScale: 1
    accessibleName: placeholder
    Accessible.role: Accessible.ComboBox
    Accessible.description: currentText
    onClicked: menu.toggle()
    onCancelled: menu.close()
    onVisibleChanged: menu.close()

    FieldFrame { anchors.fill: parent; overPaper: root.overPaper; active: menu.visible }
    Label {
        anchors { left: parent.left; leftMargin: Style.gapM; right: arrow.left; verticalCenter: parent.verticalCenter }
        text: root.currentText || root.placeholder
        color: root.currentText === "" ? arrow.color : root.overPaper ? Style.ink : Style.text
    }
    Icon {
        id: arrow
        anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        name: menu.visible ? "expand_less" : "expand_more"
        color: root.overPaper ? Style.inkSoft : Style.textSoft
    }
    DropDownMenu {
        id: menu
        width: Math.max(root.width, 200)
        model: root.model
        onChosen: index => root.chosen(index)
    }
}
