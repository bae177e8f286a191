pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// It stands on the page's lower edge, and slides down until only a strip is left, or nothing.
Item {
    id: root
    required property ProjectPageViewModel page
    readonly property BottomBarViewModel bar: page.bottomBar
    readonly property bool isOpen: bar.bottomBarState === BottomBarViewModel.Open
    readonly property int openHeight: 184
    // What it covers of the board once it has come to rest.
    readonly property int restingHeight: isOpen ? openHeight : bar.bottomBarState === BottomBarViewModel.Closed ? Style.gapL : 0

    height: restingHeight
    Behavior on height { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }

    InputShield { anchors.fill: parent }
    Plate { id: ground; anchors.fill: parent; visible: root.bar.mainBarTile.isEmpty && !root.page.hasChromakey; color: Style.bar }
    TiledBackground { width: parent.width; height: root.openHeight; visible: !root.bar.mainBarTile.isEmpty; backgroundFile: root.bar.mainBarTile }
    Plate { width: parent.width; height: 1; color: root.page.hasChromakey ? root.page.hilightColor : Style.line }

    Item {
        objectName: "openBar"
        width: parent.width; height: root.openHeight
        opacity: root.isOpen ? 1 : 0
        visible: opacity > 0
        Behavior on opacity { NumberAnimation { duration: Style.normal } }

        Rectangle { width: parent.width; height: Style.touch; visible: !ground.visible; color: Style.bar } // the tabs' own ground
        ScrollList {
            anchors { left: parent.left; leftMargin: Style.gapS; right: tools.left }
            height: Style.touch
            visible: root.bar.hasBottomActions
            orientation: ListView.Horizontal
            model: root.bar.bottomActions
            delegate: Tab {
                required property BottomBarPanelSelector modelData
                icon: modelData.icon
                text: modelData.title
                selected: modelData.isSelected
                onClicked: modelData.Select()
            }
        }
        Row {
            id: tools
            anchors { right: parent.right; rightMargin: Style.gapM }

            TextButton {
                height: Style.touch
                visible: root.bar.offersSharing
                enabled: root.bar.canExportFavorites
                kind: TextButton.Quiet
                icon: "share"
                text: Res.Get("ProjectPage.BottomBar.ShareSelection")
                command: root.page.shareFavoritesCommand
            }
            RoundButton {
                visible: root.bar.canRefreshUniverses
                diameter: Style.touch
                hasBackground: false
                icon: "more_horiz"
                accessibleName: Res.Get("Menu.More.Label")
                onClicked: menu.toggle()

                ItemFlyout {
                    id: menu
                    contentHeight: Style.touch
                    idleMs: 15000
                    DropDownList {
                        model: [{ name: Res.Get("ProjectPage.Universe.Refresh"), icon: "refresh" }]
                        onChosen: { menu.close(); root.page.refreshUniverseCommand.Execute() }
                    }
                }
            }
            RoundButton {
                diameter: Style.touch
                hasBackground: false
                icon: "expand_more"
                accessibleName: Res.Get("ProjectPage.BottomBar.Collapse")
                command: root.bar.toggleBottomBarCommand
            }
        }
        // Each panel keeps where it was scrolled to.
        Repeater {
            model: root.bar.bottomActions
            BarPanel {
                required property BottomBarPanelSelector modelData
                anchors { fill: parent; topMargin: Style.control + Style.gapXS; bottomMargin: Style.gapM }
                selector: modelData
                visible: root.bar.current === modelData
            }
        }
    }

    // The whole strip opens the bar; around the dots it reaches up to a finger's height.
    PressArea {
        anchors.fill: parent
        visible: !root.isOpen
        command: root.bar.toggleBottomBarCommand
    }
    Pressable {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
        width: 3 * Style.touch
        visible: root.bar.bottomBarState === BottomBarViewModel.Closed
        accessibleName: Res.Get("ProjectPage.BottomBar.Expand")
        command: root.bar.toggleBottomBarCommand

        Row {
            objectName: "collapsedBarDots"
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Style.gapS }
            visible: root.bar.showCollapsedBarDots
            spacing: Style.gapS
            Repeater {
                model: 3
                Plate { width: Style.gapS; height: width; radius: width / 2; color: root.page.hasChromakey ? root.page.hilightColor : Style.text }
            }
        }
    }
}
