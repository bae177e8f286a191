pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The buttons of a board item.
Item {
    id: root

    required property ItemChrome chrome
    required property ItemInstanceViewModel viewModel

    // The open ring may lie over a button, which would still take the taps beside a name.
    readonly property real buttonsPresence: viewModel.menu.isMenuOpen ? 0 : chrome.buttonsOpacity

    anchors.fill: parent
    z: chrome.areButtonsOnTop ? 1 : 0
    Accessible.role: Accessible.Grouping
    Accessible.name: viewModel.name

    ChromePart {
        presence: root.viewModel.showChromeButtons ? root.buttonsPresence : 0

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

    ChromePart {
        presence: root.viewModel.hasActions ? root.buttonsPresence : 0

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

    Repeater {
        model: root.viewModel.showDebug ? 1 : 0

        Label { objectName: "debug"; y: -height; text: root.viewModel.interactionState; font: Style.caption }
    }
}
