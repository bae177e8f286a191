import QtQuick
import Ivra.Framework.UI

// A value from 0 to 1. It moves until something is done, and where a negative value says that the end is not known.
Rectangle {
    id: root
    property real value: -1
    property bool overPaper: false
    property real sweep

    implicitWidth: 240
    implicitHeight: 6
    radius: height / 2
    color: overPaper ? Style.paperLine : Style.track
    Accessible.role: Accessible.ProgressBar
    Behavior on value { NumberAnimation { duration: Style.normal } }
    NumberAnimation on sweep {
        running: root.value <= 0 && root.visible
        from: 0; to: 1.35; duration: 1400; loops: Animation.Infinite; easing.type: Easing.InOutSine
    }

    Rectangle {
        x: root.value <= 0 ? Math.max(0, root.sweep - 0.35) * root.width : 0
        width: Math.min(1, root.value <= 0 ? root.sweep : root.value) * root.width - x
        height: parent.height
        radius: parent.radius
        color: root.overPaper ? Style.accent : Style.glow
    }
}
