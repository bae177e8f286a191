import QtQuick
import Ivra.Framework.UI

// One of several: bind `checked` to a comparison, and choose on `clicked`.
Choice {
    id: root

    Accessible.role: Accessible.RadioButton
    mark: Rectangle {
        anchors.centerIn: parent
        width: Style.icon; height: width; radius: width / 2
        color: "transparent"
        border { width: 2; color: root.checked ? root.markFill : root.edge }
        Rectangle { anchors.centerIn: parent; visible: root.checked; width: 12; height: 12; radius: 6; color: root.markFill }
    }
}
