import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The offer of a pin, and then the pin's head.
BoardButton {
    id: root

    required property ItemChrome chrome
    required property color color

    objectName: "pinButton"
    width: chrome.pinSize
    height: width
    touchMargin: Math.max(0, (Style.touch - width) / 2)
    radius: width / 2
    inset: chrome.isHeld ? width / 5 : 0
    fill: chrome.isHeld ? color : Style.scrim
    accessibleName: Res.Get(chrome.isHeld ? "Board.Unpin" : "Board.Pin")
    onClicked: chrome.TogglePin()

    Icon {
        anchors.centerIn: parent
        visible: !root.chrome.isHeld
        name: "push_pin"
        size: root.width * 0.55
    }
    Rectangle {
        z: -1
        anchors { fill: parent; margins: root.inset }
        transform: Translate { x: root.width / 24; y: root.width / 14 }
        visible: root.chrome.isHeld
        radius: width / 2
        color: Style.alpha(Style.night, 0.35)
    }
    Rectangle {
        x: root.width * 0.34
        y: root.width * 0.31
        width: root.width * 0.18
        height: width
        visible: root.chrome.isHeld
        radius: width / 2
        color: Style.alpha(Style.paper, 0.6)
    }
}
