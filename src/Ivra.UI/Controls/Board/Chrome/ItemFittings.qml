pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What lies above all that is attached to a board item: its tape, its pin and its open ring.
Item {
    id: root

    required property ItemChrome chrome
    required property ItemInstanceViewModel viewModel

    anchors.fill: parent
    z: 2

    ChromePart {
        presence: root.chrome.tapeOpacity

        TapeButton { x: (root.width - width) / 2; y: -height / 2; chrome: root.chrome; itemWidth: root.width }
    }

    ChromePart {
        presence: root.chrome.pinOpacity

        PinButton { x: (root.width - width) / 2; chrome: root.chrome; color: root.viewModel.theme.baseColor }
    }

    // The ring, which keeps its names on the screen too.
    ChromePart {
        presence: root.viewModel.isNotPinned && root.viewModel.menu.isMenuOpen ? root.chrome.buttonsOpacity : 0

        ConstrainedItem {
            id: ring
            readonly property real radius: 116
            readonly property real maxNameWidth: 150

            objectName: "menuContainer"
            corner: root.viewModel.menuCorner
            inset: root.chrome.inset
            outset: radius + Style.row
            sideOutset: Style.gapS + maxNameWidth - Style.row

            Repeater { // It goes at once: a ring that fades would show its root level, and still take presses.
                model: root.viewModel.menu.isMenuOpen ? 1 : 0
                onItemAdded: (index, menu) => { if (root.chrome.HasKeyboard()) menu.nextItemInFocusChain().forceActiveFocus() }
                onItemRemoved: (index, menu) => { if (menu.activeFocus) root.parent.forceActiveFocus() }

                RadialMenu { menu: root.viewModel.menu; menuTheme: root.viewModel.theme; outer: ring.radius; maxNameWidth: ring.maxNameWidth }
            }
        }
    }
}
