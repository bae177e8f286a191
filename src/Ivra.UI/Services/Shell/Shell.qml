pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// All that is in the window, from the back to the front.
Item {
    id: root
    required property ShellViewModel viewModel
    readonly property var page: pageHost.view

    anchors.fill: parent
    // Qt itself goes on only from a stop of the Tab key. From all else, such as an open menu, it would begin anew.
    Keys.onTabPressed: Window.activeFocusItem.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: Window.activeFocusItem.nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

    Binding { target: Style; property: "theme"; value: root.viewModel.currentTheme }

    // A menu that closes gives the keyboard back to nobody.
    Timer {
        interval: 1
        running: root.Window.activeFocusItem === root.Window.contentItem
        onTriggered: (root.viewModel.dialogs.isOpen ? dialogHost : pageScope).forceActiveFocus()
    }
    Item { // pictures of the board show it where that has no background
        objectName: "backdrop"
        anchors.fill: parent

        Backdrop { anchors.fill: parent; visible: !background.hasPicture || background.opacity < 1 }
        BackgroundImage {
            id: background
            anchors.fill: parent
            source: root.viewModel.background
            ground: Style.accentDeep
            opacity: hasPicture ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: Style.slow } }
        }
    }
    FocusScope {
        id: pageScope
        anchors.fill: parent
        focus: !root.viewModel.dialogs.isOpen
        ViewHost { id: pageHost; anchors.fill: parent; content: root.viewModel.pages.current }
    }
    FullscreenControl {
        // An audience sees only the board: there, it comes with an open side bar.
        visible: !isFullscreen || !root.viewModel.isKiosk && !root.page?.areSideBarsClosed
        onClicked: root.viewModel.ToggleFullscreen()
    }
    ViewHost { objectName: "notificationsPresenter"; anchors.fill: parent; content: root.viewModel.notification }
    Column { // between a board's open side bars, and beside the full-screen button
        id: notes
        anchors { fill: parent; leftMargin: Math.max(Style.touch, root.page?.leftInset ?? 0); rightMargin: Math.max(Style.touch, root.page?.rightInset ?? 0); topMargin: Style.gapL }
        spacing: Style.gapM
        Repeater {
            model: root.viewModel.notices.message !== "" ? 1 : 0
            NoticeBanner { anchors.horizontalCenter: notes.horizontalCenter; notices: root.viewModel.notices }
        }
        ViewHost {
            visible: !root.viewModel.dialogs.isOpen
            anchors.horizontalCenter: notes.horizontalCenter
            width: Math.min(560, parent.width); height: 88
            content: root.viewModel.dialogs.beside
        }
    }
    DialogHost { id: dialogHost; anchors.fill: parent; focus: dialogs.isOpen; dialogs: root.viewModel.dialogs }
    ViewHost {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapL }
        height: parent.height * 0.4
        initialProperties: ({ viewModel: root.viewModel })
        address: root.viewModel.displayLogs ? Qt.resolvedUrl("LogViewer.qml") : ""
    }
}
