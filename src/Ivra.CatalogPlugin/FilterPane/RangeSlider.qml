import QtQuick
import Ivra.Framework.UI

// A range with a thumb at either end, each for a finger of its own. It only shows its values: whoever owns them changes
// them, on `minMoved` and `maxMoved`. Letting go of a thumb ends with `settled`.
Item {
    id: root
    property real minimum: 0
    property real maximum: 1
    property real minValue: 0
    property real maxValue: 1
    property string name
    signal minMoved(real value)
    signal maxMoved(real value)
    signal settled
    readonly property real keyStep: Math.max(0.05, 1 / Math.max(1, maximum - minimum)) // at least one place

    function shareOf(value: real): real { return maximum > minimum ? (value - minimum) / (maximum - minimum) : 0 }
    function valueAt(share: real): real { return minimum + share * (maximum - minimum) }

    implicitWidth: 240
    implicitHeight: Style.touch

    Rectangle {
        id: line
        anchors.centerIn: parent
        width: Math.max(1, parent.width - Style.touch); height: 6; radius: 3
        color: Style.track
        Rectangle {
            x: root.shareOf(root.minValue) * parent.width
            width: root.shareOf(root.maxValue) * parent.width - x; height: parent.height; radius: 3
            color: Style.glow
        }
    }

    component Thumb: PressArea {
        id: thumb
        required property Item track
        required property real keyStep
        property real share
        property real grabbedAt: NaN // where the finger holds it
        signal moved(real share)
        signal settled

        function step(direction: int) {
            moved(share + direction * keyStep)
            settled()
        }

        x: track.x + share * track.width - width / 2
        width: Style.touch; height: Style.touch
        keepsTouch: true
        acceptsPen: false
        activeFocusOnTab: true
        Accessible.role: Accessible.Slider
        Accessible.onIncreaseAction: step(1)
        Accessible.onDecreaseAction: step(-1)
        Keys.onRightPressed: step(1)
        Keys.onLeftPressed: step(-1)
        onPressedChanged: {
            if (pressed) return
            grabbedAt = NaN
            settled()
        }
        onPointed: position => {
            if (isNaN(grabbedAt)) grabbedAt = position.x
            else moved((x + position.x - grabbedAt + width / 2 - track.x) / track.width)
        }

        Rectangle {
            anchors.centerIn: parent
            width: 28; height: 28; radius: 14
            color: Style.text
            scale: thumb.pressed ? 1.2 : 1
            Behavior on scale { NumberAnimation { duration: Style.quick; easing.type: Style.easing } }
            FocusRing { anchors.margins: -5; visible: thumb.activeFocus; radius: width / 2 }
        }
    }
    Thumb {
        objectName: "minThumb"
        z: share > 1 - root.shareOf(root.maxValue) ? 1 : 0 // where both meet, the one with more room lies on top
        track: line
        keyStep: root.keyStep
        share: root.shareOf(root.minValue)
        Accessible.name: root.name + " – " + Res.Get("Catalog.From")
        onMoved: share => root.minMoved(root.valueAt(share))
        onSettled: root.settled()
    }
    Thumb {
        objectName: "maxThumb"
        track: line
        keyStep: root.keyStep
        share: root.shareOf(root.maxValue)
        Accessible.name: root.name + " – " + Res.Get("Catalog.UpTo")
        onMoved: share => root.maxMoved(root.valueAt(share))
        onSettled: root.settled()
    }
}
