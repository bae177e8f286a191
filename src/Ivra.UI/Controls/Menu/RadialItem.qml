pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// One slot of the ring whose centre is the origin. Its name stands outside, where no finger hides it.
// A group that opens in place has no name: its actions lie on a spoke.
Item {
    id: root
    required property ItemMenuViewModel menu
    required property MenuAction action
    required property real angle // in degrees, clockwise from the right
    required property real arc
    required property real inner
    required property real outer
    required property real maxNameWidth
    required property color foreground
    required property color checkedColor

    readonly property var group: menu.InPlaceActionsOf(action)
    readonly property bool isChecked: action.isToggle && action.isChecked
    readonly property bool isBlank: action.label === "" && action.icon === ""
    readonly property point way: Qt.point(Math.cos(angle * Math.PI / 180), Math.sin(angle * Math.PI / 180))

    function at(distance: real): point { return Qt.point(way.x * distance, way.y * distance) }

    Repeater {
        model: [-0.5, 0.5]
        Item {
            id: edge
            required property real modelData
            rotation: root.angle + modelData * root.arc

            Rectangle { x: root.inner + Style.gapS; y: -height / 2; width: root.outer - x - Style.gapS; height: 1.5; antialiasing: true; color: Style.paperLine }
        }
    }
    Repeater {
        model: root.isChecked ? 1 : 0
        ArcControl {
            objectName: "checkedMark"
            x: -root.outer; y: x
            width: 2 * root.outer; height: width
            innerRadius: root.inner
            arcThickness: root.outer - root.inner
            startAngle: root.angle - root.arc / 2
            angle: root.arc
            fill: root.checkedColor
        }
    }

    RadialButton {
        id: button
        visible: root.group.length === 0 && !root.isBlank
        centre: root.at((root.inner + root.outer) / 2)
        width: 60
        enabled: root.action.isEnabled
        accessibleName: root.action.label
        Accessible.checkable: root.action.isToggle
        Accessible.checked: root.isChecked
        onClicked: root.menu.Invoke(root.action, button)

        ActionIcon { action: root.action; size: 30; color: root.isChecked ? Style.text : root.foreground }
    }
    Rectangle {
        readonly property point anchor: root.at(root.outer + Style.gapS + 15)
        readonly property real side: Math.max(-1, Math.min(1, 3 * root.way.x))
        x: Math.round(anchor.x + side * (width - 30) / 2 - width / 2)
        y: Math.round(anchor.y + root.way.y * (height - 30) / 2 - height / 2)
        width: name.contentWidth + Style.gapL
        height: Math.max(30, name.height + Style.gapS)
        visible: button.visible && name.text !== ""
        radius: 15
        color: Style.alpha(Style.night, 0.88)
        border.color: Style.washStrong

        Label {
            id: name
            anchors.centerIn: parent
            width: root.maxNameWidth - Style.gapL
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 2
            font: Style.label
            text: root.action.label
            Accessible.ignored: true
        }
        PressArea { anchors.fill: parent; acceptsPen: false; onClicked: button.click() }
    }

    Item {
        visible: root.group.length > 0
        rotation: root.angle

        Rectangle { x: root.inner; y: -height / 2; width: root.group.length * Style.touch; height: Style.touch; radius: height / 2; antialiasing: true; color: Style.paper; border.color: Style.paperLine }
    }
    Repeater {
        model: root.group
        RadialButton {
            id: member
            required property MenuAction modelData
            required property int index

            centre: root.at(root.inner + (index + 0.5) * Style.touch)
            width: Style.touch
            enabled: modelData.isEnabled
            accessibleName: modelData.label
            onClicked: root.menu.Invoke(modelData, member)

            ActionIcon { action: member.modelData; size: 40; color: root.foreground }
            Rectangle { anchors.centerIn: parent; width: 34; height: width; radius: width / 2; color: "transparent"; border.color: Style.paperEdge }
        }
    }
}
