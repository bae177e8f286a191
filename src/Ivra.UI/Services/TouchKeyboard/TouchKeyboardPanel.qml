import QtQuick
import QtQuick.VirtualKeyboard as Virtual // has an InputMethod of its own
import Ivra.Framework.UI

// The keyboard on the screen, with a key that closes it. Whoever shows it also places it.
Card {
    id: root
    width: Math.min(900, (rotation % 180 === 0 ? parent.width : parent.height) - 2 * Style.gapM)
    height: panel.y + panel.height + Style.gapS
    z: 2000000 // above menus, which lie in a layer of Qt's own
    visible: false
    radius: Style.radiusDialog
    color: Style.panelDeep
    border.color: Style.line
    elevation: Style.floating

    InputShield { anchors.fill: parent }
    RoundButton {
        objectName: "closeKeyboard"
        anchors { right: parent.right; top: parent.top; rightMargin: Style.gapS }
        diameter: Style.touch
        activeFocusOnTab: false
        hasBackground: false
        icon: "keyboard_hide"
        accessibleName: Res.Get("TouchKeyboard.Close")
        onClicked: Window.activeFocusItem.focus = false
    }
    Virtual.InputPanel {
        id: panel
        x: Style.gapS; y: Style.touch
        width: parent.width - 2 * x
        desktopPanel: true // without handles around the selected text, which ignore that an item is turned
    }
}
