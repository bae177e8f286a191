pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// What all buttons share: a finger of their own, the keyboard, a command, and an answer to the press.
PressArea {
    id: root
    property string accessibleName
    property real radius: Style.radiusControl
    property bool overPaper: false
    property color fill: "transparent"
    property alias rimColor: plate.rimColor
    property alias rimWidth: plate.rimWidth
    property real inset: 0 // of the visible shape, inside what takes the press
    property real pressedScale: 0.96

    implicitWidth: Style.touch
    implicitHeight: Style.touch
    enabled: canExecute
    opacity: enabled ? 1 : Style.disabledOpacity
    scale: pressed ? pressedScale : 1
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: accessibleName
    Accessible.onPressAction: click()
    Behavior on opacity { NumberAnimation { duration: Style.quick } }
    Behavior on scale { NumberAnimation { duration: Style.quick; easing.type: Style.easing } }

    Plate {
        id: plate
        anchors { fill: parent; margins: root.inset }
        radius: root.radius
        color: root.fill
        Behavior on color { ColorAnimation { duration: Style.quick } }
    }
    Plate {
        anchors { fill: parent; margins: root.inset }
        z: 1
        radius: root.radius
        color: root.overPaper ? Style.ink : Style.text
        visible: opacity > 0
        opacity: root.pressed ? 0.16 : root.hovered ? 0.07 : 0
        Behavior on opacity { NumberAnimation { duration: Style.quick } }
    }
    Repeater {
        model: root.activeFocus ? 1 : 0
        FocusRing { anchors.margins: root.inset; radius: root.radius; overPaper: root.overPaper }
    }
}
