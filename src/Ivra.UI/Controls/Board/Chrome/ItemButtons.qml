pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// All that lies above a board item's content and above what is attached to it.
Item {
    id: root

    required property ItemChrome chrome
    required property ItemInstanceViewModel viewModel

    anchors.fill: parent

    ChromePart {
        presence: root.chrome.tapeOpacity

        TapeButton { x: (root.width - width) / 2; y: -height / 2; chrome: root.chrome; itemWidth: root.width }
    }

    ChromePart {
        presence: root.chrome.pinOpacity

        PinButton { x: (root.width - width) / 2; chrome: root.chrome; color: root.viewModel.theme.baseColor }
    }

    ChromePart {
        presence: root.viewModel.showChromeButtons ? root.chrome.buttonsOpacity : 0

        ConstrainedItem {
            objectName: "chromeButtonsPanel"
            corner: Qt.TopRightCorner
            inset: root.chrome.inset
            outset: Style.touch / 2
            scale: root.chrome.buttonScale

            Repeater {
                model: root.chrome.canZoom ? 1 : 0

                ItemButton {
                    objectName: "zoomButton"
                    x: -width / 2 - (root.chrome.canClose ? width : 0)
                    viewModel: root.viewModel
                    icon: "open_in_full"
                    accessibleName: Res.Get("Board.ZoomToFit")
                    onClicked: root.chrome.ZoomToFit()
                }
            }
            ItemButton {
                objectName: "closeButton"
                visible: root.chrome.canClose
                viewModel: root.viewModel
                icon: "close"
                accessibleName: Res.Get("Board.Close")
                onClicked: root.chrome.Close()
            }
        }
    }

    // The shortcuts, while the ring is closed.
    ChromePart {
        presence: root.viewModel.hasActions && !root.viewModel.menu.isMenuOpen ? root.chrome.buttonsOpacity : 0

        ConstrainedItem {
            id: shortcuts
            objectName: "menuButtons"
            corner: root.viewModel.menuCorner
            inset: root.chrome.inset
            outset: Style.touch / 2
            scale: root.chrome.buttonScale

            CornerMenu {
                viewModel: root.viewModel
                shift: shortcuts.shift
            }
        }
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

                RadialMenu { menu: root.viewModel.menu; menuTheme: root.viewModel.theme; outer: ring.radius; maxNameWidth: ring.maxNameWidth }
            }
        }
    }

    Repeater {
        model: root.viewModel.showDebug ? 1 : 0

        Label { objectName: "debug"; y: -height; text: root.viewModel.interactionState; font: Style.caption }
    }
}
