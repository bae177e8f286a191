pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// A numbered mark for each step, and a flag for the end.
Item {
    id: root
    required property QuizzLook colors
    property int steps: 0
    property int current: -1
    readonly property real place: steps > 0 ? (width - 32) / steps : 0

    implicitHeight: 32
    Accessible.role: Accessible.ProgressBar
    Accessible.name: steps > 0 && current >= 0 ? Res.Format("Quiz.Step", [Math.min(current + 1, steps), steps]) : ""

    Rectangle { anchors.verticalCenter: parent.verticalCenter; x: 16; width: root.place * root.steps; height: 4; radius: 2; color: root.colors.edge }
    Rectangle { anchors.verticalCenter: parent.verticalCenter; x: 16; width: root.place * Math.max(0, root.current); height: 4; radius: 2; color: root.colors.accent }
    Repeater {
        model: root.steps + 1
        Rectangle {
            id: mark
            required property int index
            readonly property bool isEnd: index === root.steps
            readonly property bool isCurrent: index === root.current
            readonly property bool isPast: index < root.current
            readonly property real size: Math.min(isCurrent || isEnd ? 32 : 24, root.steps > 0 ? Math.max(8, root.place - 2) : 32)

            x: (root.steps > 0 ? 16 + root.place * index : root.width / 2) - size / 2
            anchors.verticalCenter: parent.verticalCenter
            width: size; height: size; radius: size / 2
            color: isCurrent || isPast ? root.colors.accent : root.colors.ground
            border { width: isCurrent || isPast ? 0 : 2; color: root.colors.edge }

            Label {
                anchors.centerIn: parent
                visible: !mark.isEnd && !mark.isPast && mark.size >= 18
                text: mark.index + 1
                font: Style.caption
                color: mark.isCurrent ? root.colors.accentText : root.colors.softText
            }
            Icon {
                anchors.centerIn: parent
                visible: mark.isEnd || mark.isPast
                name: mark.isEnd ? "flag" : "check"
                size: mark.size * 0.65
                color: mark.isCurrent || mark.isPast ? root.colors.accentText : root.colors.softText
            }
        }
    }
}
