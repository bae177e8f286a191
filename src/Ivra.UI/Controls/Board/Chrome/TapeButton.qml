import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A strip of tape across the item's top edge: an outline while it is only offered.
BoardButton {
    id: root

    required property ItemChrome chrome
    required property real itemWidth

    objectName: "tapeButton"
    width: Math.max(Style.touch, strip.width * strip.scale)
    height: chrome.tapeHeight
    accessibleName: Res.Get(chrome.isHeld ? "Board.Untape" : "Board.Tape")
    onClicked: chrome.ToggleTape()

    Rectangle {
        id: strip

        anchors.centerIn: parent
        width: 120
        height: 36
        scale: root.itemWidth / 400
        rotation: root.chrome.tapeAngle
        antialiasing: true
        color: Style.alpha(Style.warningOnDark, root.chrome.isHeld ? 0.8 : 0.3)
        border { width: root.chrome.isHeld ? 0 : 2; color: Style.warning }
    }
}
