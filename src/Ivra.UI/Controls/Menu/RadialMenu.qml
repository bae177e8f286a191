pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

// The current level of an item's menu, around the origin. The actions fill the slots around the top;
// more than there are slots cannot be reached.
TabFence {
    id: root
    required property ItemMenuViewModel menu
    required property var menuTheme
    required property real outer
    required property real maxNameWidth
    readonly property int slots: 8

    objectName: "menu"
    Keys.onEscapePressed: menu.menuBackCommand.Execute()
    NumberAnimation on scale { from: 0; to: 1; duration: Style.normal; easing.type: Style.easing }

    Image { x: -width / 2; y: Style.gapS - height / 2; width: 330; height: 330; source: Style.halo; sourceSize { width: 330; height: 330 } }
    Rectangle { x: -radius; y: x; width: 2 * radius; height: width; radius: root.outer; color: Style.paper }
    // A press between the slots belongs to the item, not to what lies below. Moving the item closes the ring.
    PressArea {
        x: -root.outer; y: x
        width: 2 * root.outer; height: width
        acceptsPen: false
        containmentMask: QtObject {
            function contains(at: point): bool { return Math.hypot(at.x - root.outer, at.y - root.outer) <= root.outer }
        }
        onCancelled: root.menu.CloseMenu()
    }

    Repeater {
        model: root.menu.currentMenuActions

        RadialItem {
            required property MenuAction modelData
            required property int index

            visible: index < root.slots
            menu: root.menu
            action: modelData
            arc: 360 / root.slots
            angle: -90 + (index - (Math.min(menu.currentMenuActions.count, 360 / arc) - 1) / 2) * arc
            inner: 44
            outer: root.outer
            maxNameWidth: root.maxNameWidth
            foreground: Style.legible(root.menuTheme.darkColor, Style.paper, 7)
            checkedColor: Style.legible(root.menuTheme.baseColor, Style.paper, 4.6)
        }
    }

    ChromeButton {
        objectName: "backButton"
        x: -width / 2; y: -height / 2
        innerWidth: 64
        buttonTheme: root.menuTheme
        icon: root.menu.isInSubMenu ? "arrow_back" : "close"
        accessibleName: Res.Get(root.menu.isInSubMenu ? "Menu.Back" : "Menu.Close")
        command: root.menu.menuBackCommand
    }
}
