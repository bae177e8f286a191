import QtQuick
import QtQuick.VirtualKeyboard as Virtual // has an InputMethod of its own
import Ivra.Framework.UI

// The keyboard on the screen, with a key that closes it. Whoever shows it also places it.
Card {
    id: root
    property bool isUsed: false

    width: Math.min(900, (rotation % 180 === 0 ? parent.width : parent.height) - 2 * Style.gapM)
    height: panel.y + panel.height + Style.gapS
    z: 2000000 // above menus, which lie in a layer of Qt's own
    visible: opacity > 0
    opacity: 0
    radius: Style.radiusDialog
    color: Style.panelDeep
    border.color: Style.line
    elevation: Style.floating

    states: State { when: root.isUsed; PropertyChanges { target: root; opacity: 1 } }
    transitions: Transition { to: ""; NumberAnimation { property: "opacity"; duration: Style.slow } }

    InputShield { objectName: root.isUsed ? "" : "closing"; anchors.fill: parent } // whoever types on would press what lies below
    RoundButton {
        objectName: "closeKeyboard"
        anchors { right: parent.right; top: parent.top; rightMargin: Style.gapS }
        diameter: Style.touch
        enabled: root.isUsed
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
        enabled: root.isUsed
        desktopPanel: true // without handles around the selected text, which ignore that an item is turned
    }
}
