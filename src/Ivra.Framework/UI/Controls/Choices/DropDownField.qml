import QtQuick
import Ivra.Framework.UI

// What every drop-down shows while it is closed: the chosen one of its entries, or the placeholder. It only shows
// `currentIndex`: whoever owns the value changes it, on `chosen`.
Pressable {
    id: root
    property var model: [] // see DropDownList
    property string textRole: "name"
    property int currentIndex: -1
    property string placeholder
    property bool isOpen: false
    property color color: overPaper ? Style.ink : Style.text
    property color softColor: overPaper ? Style.inkSoft : Style.textSoft
    property alias accent: frame.accent
    property alias fieldFill: frame.color
    readonly property var currentEntry: model[currentIndex] ?? ""
    readonly property string currentText: typeof currentEntry === "string" ? currentEntry : currentEntry[textRole]
    signal chosen(int index)

    implicitWidth: 280
    implicitHeight: Style.control
    pressedScale: 1
    accessibleName: placeholder
    Accessible.role: Accessible.ComboBox
    Accessible.description: currentText

    FieldFrame { id: frame; anchors.fill: parent; overPaper: root.overPaper; active: root.isOpen }
    Label {
        anchors { left: parent.left; leftMargin: Style.gapM; right: arrow.left; verticalCenter: parent.verticalCenter }
        text: root.currentText || root.placeholder
        color: root.currentText === "" ? root.softColor : root.color
    }
    Icon {
        id: arrow
        anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        name: root.isOpen ? "expand_less" : "expand_more"
        color: root.softColor
    }
}
