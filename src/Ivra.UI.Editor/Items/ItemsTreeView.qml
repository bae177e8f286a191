pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

// The universe's items. A swipe scrolls. A long press lifts a row, and opens its menu if the finger doesn't move on; the
// mouse drags at once, and has its right button.
Item {
    id: root
    required property ItemsTreeViewModel viewModel
    property bool overPaper: false
    readonly property int rowHeight: Style.touch
    readonly property color foreground: overPaper ? Style.ink : Style.text
    readonly property color soft: overPaper ? Style.inkSoft : Style.textSoft

    // `y` is measured from the first row.
    function rowAt(y: real): int {
        const row = Math.floor(y / rowHeight)
        return row >= 0 && row < list.count ? row : -1
    }
    function rowSeenAt(y: real): int { return rowAt(y + list.contentY - list.originY) }
    function openMenu(row: int) {
        menuPlace.y = row * rowHeight + list.originY - list.contentY
        menu.show(viewModel.MenuEntries(row))
    }

    ScrollList {
        id: list
        objectName: "tree"
        anchors.fill: parent
        overPaper: root.overPaper
        interactive: !hand.isHolding
        currentIndex: -1
        model: root.viewModel.rows

        delegate: Rectangle {
            id: row
            required property ItemTreeViewModel modelData
            required property int index
            readonly property bool isTarget: root.viewModel.targetRow === index

            width: list.width
            height: root.rowHeight
            radius: Style.radiusControl
            color: isTarget ? Style.alpha(root.overPaper ? Style.accent : Style.glow, 0.3)
                 : modelData.isSelected ? (root.overPaper ? Style.paperChosen : Style.washStrong)
                 : hand.row === index && hand.pressed ? (root.overPaper ? Style.paperWash : Style.wash) : "transparent"
            border { width: isTarget ? 2 : 0; color: root.overPaper ? Style.accent : Style.glow }
            Accessible.role: Accessible.TreeItem
            Accessible.name: modelData.name
            Accessible.selected: modelData.isSelected
            Accessible.onPressAction: root.viewModel.Select(index)

            Row {
                x: Math.min(row.modelData.depth, 8) * Style.gapM
                height: parent.height
                opacity: row.modelData.isEditable ? 1 : 0.5

                Item {
                    width: 32; height: parent.height
                    Icon { anchors.centerIn: parent; visible: row.modelData.hasChildren; name: row.modelData.isOpen ? "expand_more" : "chevron_right"; color: root.soft }
                }
                Icon { anchors.verticalCenter: parent.verticalCenter; name: row.modelData.icon; color: row.modelData.isSelected ? root.foreground : root.soft }
                Item { width: 12; height: 1 }
                Label {
                    anchors.verticalCenter: parent.verticalCenter
                    width: row.width - parent.x - 68 - (hidden.visible ? 32 : Style.gapS)
                    horizontalAlignment: Text.AlignLeft // beside the icon, also in Arabic
                    text: row.modelData.name
                    font: Style.action
                    color: root.foreground
                    Accessible.ignored: true
                }
            }
            Repeater {
                model: row.modelData.isSelected && hand.activeFocus ? 1 : 0
                FocusRing { radius: row.radius; overPaper: root.overPaper }
            }
            Icon { id: hidden; anchors { right: parent.right; rightMargin: Style.gapS; verticalCenter: parent.verticalCenter } visible: row.modelData.isHidden; size: 20; name: "visibility_off"; color: root.soft }
        }

        // One for all rows: those that are dragged far would else be gone before the finger lifts.
        PressArea {
            id: hand
            property int row: -1 // where the press began
            property point start
            property point place // in the tree
            property bool isNew: false
            property bool isHolding: false // the list must not scroll under it
            property bool isLifted: false
            property bool isDragging: false

            function finish() {
                if (pressed) return
                if (isDragging) root.viewModel.CancelDrag()
                isHolding = isLifted = isDragging = false
            }

            parent: list.contentItem
            y: list.originY
            z: 2
            width: list.width
            height: list.count * root.rowHeight
            isLongPressEnabled: true
            longPressDurationMs: 500
            keepsTouch: isLifted
            activeFocusOnTab: true
            Accessible.ignored: true
            onPressedChanged: () => {
                isNew = pressed
                if (pressed) isHolding = mouse.active // which drags at once
                else Qt.callLater(() => finish()) // after the click
            }
            onLongPress: isHolding = isLifted = true
            onPointed: position => {
                if (isNew) {
                    isNew = false
                    start = position
                    row = root.rowAt(position.y)
                }
                if (!pressed) return
                place = mapToItem(root, position.x, position.y)
                if (isHolding && !isDragging && Math.hypot(position.x - start.x, position.y - start.y) > 12)
                    isLifted = isDragging = root.viewModel.Lift(row)
                if (isDragging) root.viewModel.DragOver(root.rowAt(position.y))
            }
            onClicked: {
                if (isDragging) {
                    isDragging = false
                    root.viewModel.Drop()
                } else if (isLifted) {
                    root.openMenu(row)
                } else if (row >= 0) {
                    const item = list.itemAtIndex(row)
                    const toggles = item && item.modelData.hasChildren && start.x < item.modelData.depth * Style.gapM + 36
                    if (toggles) root.viewModel.Toggle(row)
                    else root.viewModel.Select(row)
                }
            }
            Keys.onUpPressed: root.viewModel.Select(root.viewModel.selectedRow - 1)
            Keys.onDownPressed: root.viewModel.Select(root.viewModel.selectedRow + 1)
            Keys.onRightPressed: root.viewModel.OpenSelected(true)
            Keys.onLeftPressed: event => {
                if (event.modifiers & Qt.AltModifier) event.accepted = false // leaves the page
                else root.viewModel.OpenSelected(false)
            }
            Keys.onReturnPressed: root.openMenu(root.viewModel.selectedRow)
            Keys.onEnterPressed: root.openMenu(root.viewModel.selectedRow)
            Keys.onSpacePressed: root.openMenu(root.viewModel.selectedRow)
            Keys.onMenuPressed: root.openMenu(root.viewModel.selectedRow)

            PointHandler {
                id: mouse
                acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
                acceptedButtons: Qt.LeftButton
            }
            TapHandler {
                acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
                acceptedButtons: Qt.RightButton
                onTapped: point => root.openMenu(root.rowAt(point.position.y))
            }
        }
    }
    Connections {
        target: root.viewModel
        function onRowSelected(row) {
            reveal.row = row
            reveal.start()
        }
    }
    Connections {
        target: root.viewModel.rows
        function onModelAboutToBeReset() { restore.seen = list.contentY }
        function onModelReset() { restore.start() }
    }
    // Both wait until the list knows its new rows. After a reset, as of a long folder, it would start at its top.
    Timer {
        id: restore
        property real seen
        interval: 0
        onTriggered: list.contentY = Math.max(0, Math.min(seen, list.contentHeight - list.height))
    }
    Timer {
        id: reveal
        property int row
        interval: 0
        onTriggered: list.positionViewAtIndex(row, ListView.Contain)
    }

    // What is lifted follows the finger.
    Repeater {
        model: hand.isDragging ? 1 : 0
        Card {
            x: hand.place.x + Style.gapM; y: hand.place.y - height / 2
            width: carried.implicitWidth + 2 * Style.gapM; height: Style.touch
            radius: Style.radiusControl
            color: Style.panelDeep
            elevation: Style.resting
            Label { id: carried; anchors.centerIn: parent; font: Style.action; text: (root.viewModel.rows.Get(hand.row) as ItemTreeViewModel)?.name ?? "" }
        }
    }
    Timer {
        readonly property real edge: hand.isDragging ? hand.place.y : files.containsDrag ? files.drag.y : height / 2
        readonly property real height: root.height
        readonly property int direction: edge < 40 ? -1 : edge > height - 40 ? 1 : 0
        interval: 16
        repeat: true
        running: direction !== 0
        onTriggered: {
            const lowest = list.originY + Math.max(0, list.contentHeight - list.height)
            list.contentY = Math.max(list.originY, Math.min(lowest, list.contentY + direction * 8))
            if (hand.isDragging) root.viewModel.DragOver(root.rowSeenAt(hand.place.y))
            else root.viewModel.DragFilesOver(root.rowSeenAt(files.drag.y))
        }
    }
    DropArea {
        id: files
        anchors.fill: parent
        keys: ["text/uri-list"]
        onPositionChanged: drag => root.viewModel.DragFilesOver(root.rowSeenAt(drag.y))
        onExited: root.viewModel.DragFilesOver(-1)
        onDropped: drop => {
            if (root.viewModel.targetRow < 0) return
            drop.accept(Qt.CopyAction)
            root.viewModel.DropFiles(drop.urls)
        }
    }
    Item {
        id: menuPlace
        width: root.width
        height: root.rowHeight
        CommandMenu { id: menu }
    }
}
