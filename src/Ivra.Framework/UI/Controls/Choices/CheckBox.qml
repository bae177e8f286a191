import QtQuick
import Ivra.Framework.UI

Choice {
    id: root

    mark: Rectangle {
        anchors.centerIn: parent
        width: Style.icon; height: width; radius: 6
        color: root.checked ? root.markFill : "transparent"
        border { width: root.checked ? 0 : 2; color: root.edge }
        Icon { anchors.centerIn: parent; visible: root.checked; name: "check"; size: 20; color: root.markInk }
    }
}
