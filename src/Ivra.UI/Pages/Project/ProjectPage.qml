pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// From the back to the front.
FocusScope {
    id: root
    required property ProjectPageViewModel viewModel
    // What the side bars cover.
    readonly property real leftInset: leftBar.coveredWidth
    readonly property real rightInset: rightBar.coveredWidth
    readonly property bool areSideBarsClosed: leftInset + rightInset === 0

    focus: true
    Keys.onPressed: event => viewModel.OnKeyDown(event.key, (event.modifiers & Qt.ControlModifier) !== 0)
    Keys.onReleased: event => {
        if (!event.isAutoRepeat) viewModel.OnKeyUp(event.key, (event.modifiers & Qt.ControlModifier) !== 0)
    }

    DropArea { // what a page or an item takes itself stays there
        objectName: "drop"
        anchors.fill: parent
        keys: ["text/uri-list"]
        onEntered: drag => drag.accept(Qt.CopyAction) // who offers to move a file would else delete it
        onPositionChanged: drag => drag.accept(Qt.CopyAction)
        onDropped: drop => {
            drop.accept(Qt.CopyAction)
            root.viewModel.Drop(drop.urls, drop.getDataAsArrayBuffer("image/png"), drop.html, Qt.point(drop.x / width, drop.y / height))
        }
    }

    // A picture of the board shows all that is in here.
    Item {
        anchors.fill: parent

        FingerTapHandler { // between the items, it ends typing; it hears of taps on them too
            onTapped: point => {
                const field = root.Window.activeFocusItem
                if (field && field !== root && board.IsEmptyAt(point.scenePosition)) field.focus = false
            }
        }
        ProjectBackground { anchors.fill: parent; viewModel: root.viewModel.background }
        Rectangle { objectName: "chromakeyBorder"; anchors.fill: parent; visible: root.viewModel.hasChromakey; color: root.viewModel.chromakeyColor }
        Board {
            id: board
            objectName: "board"
            anchors.fill: parent
            itemsSource: root.viewModel.workspace
            leftPadding: leftBar.displayedWidth
            rightPadding: rightBar.displayedWidth
            bottomPadding: bottomBar.restingHeight
            debug: root.viewModel.showDebug
        }
    }
    BottomBar {
        id: bottomBar
        anchors { left: parent.left; leftMargin: root.leftInset; right: parent.right; rightMargin: root.rightInset; bottom: parent.bottom }
        page: root.viewModel
    }
    Rectangle {
        objectName: "itemPreparationProgress"
        anchors { left: bottomBar.left; bottom: parent.bottom }
        visible: root.viewModel.itemPreparation
        width: bottomBar.width * root.viewModel.itemPreparationProgress
        height: 3
        color: root.viewModel.hilightColor
    }
    SideBar { id: leftBar; objectName: "leftBar"; height: parent.height; page: root.viewModel; bar: page.leftBar; floor: bottomBar.restingHeight }
    SideBar { id: rightBar; objectName: "rightBar"; x: parent.width - width; height: parent.height; page: root.viewModel; bar: page.rightBar; floor: bottomBar.restingHeight }
    RoundButton { // staff hold it, as visitors tap whatever they see
        objectName: "settingsShortcut"
        anchors { top: parent.top; right: parent.right; rightMargin: Math.max(Style.touch, root.rightInset) } // beside the shell's full-screen button
        diameter: Style.touch
        visible: root.viewModel.kiosk
        hasBackground: false
        foreground: Style.track
        icon: "settings"
        isLongPressEnabled: true
        onLongPress: root.viewModel.settingsCommand.Execute()
    }
    Label {
        objectName: "debug"
        anchors { top: parent.top; right: parent.right; margins: Style.gapM; rightMargin: Style.gapM + root.rightInset }
        visible: root.viewModel.showDebug
        padding: Style.gapM
        font: Style.caption
        text: root.viewModel.debugCounters
        Rectangle { anchors.fill: parent; z: -1; radius: Style.radiusControl; color: Style.scrim }
    }
    Rectangle {
        objectName: "exportProgressHidder"
        anchors.fill: parent
        visible: root.viewModel.exportInProgress
        color: Style.scrim
        opacity: visible ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Style.slow } }
        InputShield { anchors.fill: parent }
        Progress { anchors.centerIn: parent }
    }
    StandbyControl { viewModel: root.viewModel.standby }
}
