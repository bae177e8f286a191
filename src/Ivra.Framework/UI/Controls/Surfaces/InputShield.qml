import QtQuick
import Ivra.Framework.UI

// Keeps fingers, pens, the mouse and its wheel from what lies below.
PressArea {
    keepsTouch: true

    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton | Qt.MiddleButton
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
}
