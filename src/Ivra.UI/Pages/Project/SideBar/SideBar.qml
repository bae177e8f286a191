pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// Lies at one edge of the page. Closed, only its menu button is there, and its content is not made. In a kiosk, that button
// leads to the start page.
Item {
    id: root
    required property ProjectPageViewModel page
    required property SideBarViewModel bar
    property real floor: 0 // how much of the page's bottom the closed bar's button keeps clear of
    readonly property real coveredWidth: bar.isOpen ? width : 0
    readonly property real displayedWidth: !visible ? 0 : bar.isOpen ? width : menuButton.width + 2 * margin
    readonly property int margin: 12
    property real shown: bar.isOpen ? 1 : 0

    width: 250
    visible: page.canGoBackToStartPage
    Behavior on shown { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }

    Repeater {
        model: root.bar.isOpen || root.shown > 0 ? 1 : 0
        onItemAdded: (index, panel) => { if (menuButton.activeFocus) panel.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason) }

        AHideableElement {
            x: (1 - root.shown) * (root.bar.isRight ? root.width : -root.width)
            width: root.width; height: root.height
            enabled: root.bar.isOpen // a swipe that began on a button does not press it
            opacity: root.bar.isFaded ? 0.45 : 1
            Behavior on opacity { NumberAnimation { duration: Style.slow } }
            closeOnPositiveDelta: root.bar.isRight
            onCloseRequested: root.bar.Close()
            onUserInteraction: root.bar.OnUserInteraction()
            Keys.onEscapePressed: { menuButton.forceActiveFocus(); root.bar.Close() }

            Rectangle { anchors.fill: parent; color: Style.panel; Shadow {} }
            InputShield { anchors.fill: parent }
            AScrollablePage {
                anchors { left: parent.left; right: parent.right; top: parent.top; bottom: toolbox.top }
                contentHeight: actions.height
                onPageScrolling: root.bar.OnUserInteraction()
                ProjectActions { id: actions; width: root.width; bar: root.bar; bottomBar: root.page.bottomBar }
            }
            // It lies low, where hands are on a wall.
            Toolbox {
                id: toolbox
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
                height: Math.min(720, Math.max(root.height / 2, root.height - actions.height))
                footerHeight: menuButton.height + 2 * root.margin
                bar: root.bar
            }
            RoundButton {
                objectName: root.bar.isRight ? "rightPin" : "leftPin"
                anchors { bottom: parent.bottom; margins: root.margin }
                x: root.bar.isRight ? root.margin : root.width - width - root.margin
                visible: root.bar.isPinButtonEnabled
                icon: "push_pin"
                checked: root.bar.isPinned
                hasBackground: checked
                accessibleName: Res.Get(checked ? "ProjectPage.SideBar.Unpin" : "ProjectPage.SideBar.Pin")
                command: root.bar.pinMenuCommand
            }
        }
    }
    RoundButton {
        id: menuButton
        readonly property bool isCustom: !root.bar.customMenuIconSource.isEmpty

        z: 1
        objectName: root.bar.isRight ? "rightMenu" : "leftMenu"
        x: root.bar.isRight ? root.width - width - root.margin : root.margin
        y: root.height - height - root.margin - (1 - root.shown) * root.floor
        icon: isCustom ? "" : root.page.kiosk ? "home" : !root.bar.isOpen ? "menu" : root.bar.isRight ? "chevron_right" : "chevron_left"
        fill: root.bar.isOpen ? Style.wash : isCustom || root.page.hasChromakey ? "transparent" : Style.panel
        foreground: root.page.hasChromakey && !root.bar.isOpen ? root.page.hilightColor : Style.text
        accessibleName: Res.Get("ProjectPage.SideBar." + (root.page.kiosk ? "Action.Home" : root.bar.isOpen ? "Close" : "Open"))
        onClicked: root.bar.ToggleOpen()

        Plate { anchors.fill: parent; visible: menuButton.fill.a === 1; radius: width / 2; rimColor: Style.track }
        ImageEx { anchors.fill: parent; source: root.bar.customMenuIconSource }
    }
}
