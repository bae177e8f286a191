import QtQuick
import Ivra.Framework.UI

// A few words at the top of the live picture that its parent covers.
Rectangle {
    id: root
    property alias text: words.text

    anchors { top: parent.top; horizontalCenter: parent.horizontalCenter; margins: Style.gapM }
    width: words.width + 2 * Style.gapM
    height: words.height + Style.gapM
    visible: text !== ""
    radius: Style.radiusControl
    color: Style.scrim

    Label {
        id: words
        anchors.centerIn: parent
        width: Math.min(implicitWidth, root.parent.width - 4 * Style.gapM)
        font: Style.label
    }
}
