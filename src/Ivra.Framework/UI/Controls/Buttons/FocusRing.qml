import QtQuick
import Ivra.Framework.UI

// Shows where the keyboard is. It lies inside its parent, so that a list never clips it.
Rectangle {
    id: root
    property bool overPaper: false

    anchors.fill: parent
    z: 2
    color: "transparent"
    border { width: 3; color: overPaper ? Style.ink : Style.text }

    Rectangle {
        anchors { fill: parent; margins: 3 }
        radius: Math.max(0, root.radius - 3)
        color: "transparent"
        border { width: 1; color: root.overPaper ? Style.paper : Style.night }
    }
}
