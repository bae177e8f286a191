import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// One figure of a simulator: a slider between two buttons that take one step. It only shows `input`: whoever owns it
// changes it on `moved`. `settled` follows when a finger lets go, and after each step by button or key. An amount from
// elsewhere may lie beyond the slider's ends.
Item {
    id: root
    required property FormLook colors
    property string label
    property var input // a SimulatorInput
    property bool showsText: true
    signal moved(real value)
    signal settled()

    // The slider counts its steps from the minimum: a deposit from 10 in steps of 100 would be 110, and never 100.
    function rounded(wanted: real): real {
        const round = Math.round(wanted / input.step) * input.step
        return wanted >= input.maximum ? input.maximum : Math.max(input.minimum, Math.min(input.maximum, round))
    }
    function take(wanted: real) {
        if (wanted === input.value) return // "less" at the minimum
        moved(Math.round(wanted * 10000) / 10000) // without the rounding errors of many steps
        if (!slider.pressed) settled()
    }

    width: parent ? parent.width : 0
    height: caption.height + slider.height

    Label {
        id: caption
        width: parent.width - figure.width - Style.gapS
        text: root.label
        font: Style.label
        color: root.colors.softText
    }
    Label {
        id: figure
        anchors { right: parent.right; baseline: caption.baseline }
        text: root.showsText ? root.input.text : ""
        font: Style.action
        color: root.colors.text
    }
    BoardButton {
        id: less
        y: caption.height
        overPaper: true
        radius: width / 2
        inset: Style.gapXS
        fill: Style.alpha(root.colors.accent, 0.1)
        accessibleName: Res.Format("Simulators.Less", [root.label])
        onClicked: root.take(Math.min(root.input.value, Math.max(root.input.value - root.input.step, root.input.minimum)))
        Icon { anchors.centerIn: parent; name: "remove"; color: root.colors.accent }
    }
    SliderEx {
        id: slider
        anchors { left: less.right; right: more.left; margins: Style.gapXS }
        y: caption.height
        overPaper: true
        color: root.colors.accent
        trackColor: Style.mix(root.colors.background, root.colors.text, 0.2)
        accessibleName: root.label
        minimum: root.input.minimum
        maximum: root.input.maximum
        step: root.input.step
        value: root.input.value
        onMoved: value => root.take(root.rounded(value))
        onPressedChanged: if (!pressed) root.settled()
    }
    BoardButton {
        id: more
        anchors.right: parent.right
        y: caption.height
        overPaper: true
        radius: width / 2
        inset: Style.gapXS
        fill: Style.alpha(root.colors.accent, 0.1)
        accessibleName: Res.Format("Simulators.More", [root.label])
        onClicked: root.take(Math.max(root.input.value, Math.min(root.input.value + root.input.step, root.input.maximum)))
        Icon { anchors.centerIn: parent; name: "add"; color: root.colors.accent }
    }
}
