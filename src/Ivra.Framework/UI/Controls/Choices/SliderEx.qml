import QtQuick
import Ivra.Framework.UI

// It only shows `value`: whoever owns the value changes it, on `moved`. A step of 0 allows every value.
PressArea {
    id: root
    property real minimum: 0
    property real maximum: 1
    property real step: 0
    property real value: 0
    property bool overPaper: false
    property color color: overPaper ? Style.accent : Style.glow
    property color trackColor: overPaper ? Style.paperLine : Style.track
    property string accessibleName
    readonly property real share: maximum > minimum ? Math.max(0, Math.min(1, (value - minimum) / (maximum - minimum))) : 0
    readonly property real keyStep: step > 0 ? step : (maximum - minimum) / 20
    signal moved(real value)

    function moveTo(wanted: real) {
        const stepped = step > 0 && wanted < maximum ? minimum + Math.round((wanted - minimum) / step) * step : wanted
        const next = Math.max(minimum, Math.min(maximum, Number(stepped.toPrecision(14))))
        if (next !== value) moved(next)
    }

    implicitWidth: 240
    implicitHeight: Style.touch
    opacity: enabled ? 1 : Style.disabledOpacity
    keepsTouch: true
    activeFocusOnTab: true
    Accessible.role: Accessible.Slider
    Accessible.name: accessibleName
    Accessible.onIncreaseAction: moveTo(value + keyStep)
    Accessible.onDecreaseAction: moveTo(value - keyStep)
    Keys.onRightPressed: moveTo(value + keyStep)
    Keys.onLeftPressed: moveTo(value - keyStep)
    onPointed: position => moveTo(minimum + (maximum - minimum) * (position.x - track.x) / track.width)

    Plate {
        id: track
        anchors.centerIn: parent
        width: Math.max(1, parent.width - thumb.width); height: 6; radius: 3
        color: root.trackColor
        Plate { width: root.share * parent.width; height: parent.height; radius: 3; color: root.color }
    }
    Plate {
        id: thumb
        anchors.verticalCenter: parent.verticalCenter
        x: root.share * track.width
        width: 28; height: 28; radius: 14
        color: root.overPaper ? root.color : Style.text
        scale: root.pressed ? 1.2 : 1
        Behavior on scale { NumberAnimation { duration: Style.quick; easing.type: Style.easing } }
        FocusRing { anchors.margins: -5; visible: root.activeFocus; radius: width / 2; overPaper: root.overPaper }
    }
}
