import QtQuick
import Ivra.Framework.UI

// A setting that takes effect at once.
Choice {
    id: root

    markWidth: 52
    mark: Rectangle {
        anchors.centerIn: parent
        width: root.markWidth; height: 32; radius: 16
        color: !root.checked ? "transparent" : root.overPaper ? root.accent : Style.accent
        border { width: root.checked ? 0 : 2; color: root.edge }
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            x: root.checked ? 24 : 7
            width: root.checked ? 24 : 18; height: width; radius: width / 2
            color: root.checked ? Style.text : root.edge
            Behavior on x { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
        }
    }
}
