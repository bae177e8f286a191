pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// One row of tiles, which exist only near the view, and only from the first time that it is shown.
Item {
    id: root
    required property BottomBarPanelSelector selector
    property bool wasShown: false

    onVisibleChanged: if (visible) wasShown = true
    Component.onCompleted: wasShown = visible

    ScrollList {
        id: tiles
        objectName: "tiles"
        anchors { fill: parent; bottomMargin: -Style.gapS } // room for the indicator below the tiles
        leftMargin: Style.gapL
        rightMargin: Style.gapL
        orientation: ListView.Horizontal
        spacing: Style.gapS
        currentIndex: -1
        model: root.wasShown ? root.selector.links : null
        interactive: carried === null
        displaced: Transition { NumberAnimation { property: "x"; duration: Style.normal; easing.type: Style.easing } }
        delegate: BarTile {
            id: tile
            width: 172
            height: root.height
            z: isLifted ? 1 : 0
            isLongPressEnabled: root.selector.canReorder && tiles.carried === null
            onIsLiftedChanged: tiles.carried = isLifted ? tile : null
            onPointed: position => {
                hand = tiles.contentItem.mapFromItem(tile, position.x, 0).x
                if (!isLifted) grip = hand - x
                else tiles.carry()
            }
            onRefused: message => {
                refusal.text = message
                refusal.x = tile.mapToItem(root, 0, 0).x
                flyout.open()
            }

            // A change of the row slides it under a finger that was meant for another tile.
            readonly property real place: x - tiles.contentX
            onPlaceChanged: if (shifting.running) { shifting.restart(); resting.restart() }
            Component.onCompleted: if (shifting.running) resting.restart()
            Timer { id: resting; interval: shifting.interval }
            PressArea { anchors.fill: parent; z: 3; visible: resting.running }
        }
        Timer { id: shifting; interval: 500 }
        Connections {
            target: tiles.model
            function onRowsRemoved() { shifting.restart() }
            function onRowsInserted(parent, first, last) { if (last < tiles.model.count - 1) shifting.restart() }
        }

        property BarTile carried: null
        function carry() {
            const place = indexAt(carried.hand, 1)
            if (place >= 0 && place !== carried.index) root.selector.links.Move(carried.index, place)
        }
        Timer { // scrolls while a tile is held at an edge
            readonly property real place: tiles.carried ? tiles.carried.hand - tiles.contentX : 0
            readonly property int direction: place < 60 ? -1 : place > tiles.width - 60 ? 1 : 0
            interval: 16
            repeat: true
            running: tiles.carried !== null && direction !== 0
            onTriggered: {
                const first = tiles.originX - tiles.leftMargin
                const last = Math.max(first, tiles.originX + tiles.contentWidth + tiles.rightMargin - tiles.width)
                const before = tiles.contentX
                tiles.contentX = Math.max(first, Math.min(last, before + direction * 10))
                tiles.carried.hand += tiles.contentX - before
                tiles.carry()
            }
        }
        // A wheel turns the other way.
        WheelHandler { onWheel: event => tiles.flick(event.angleDelta.y * 12, 0) }
    }
    Notice {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: root.selector.links.count === 0
        icon: root.selector.icon
        text: root.selector.emptyText
    }
    Item { // over the tile that says why it stays
        id: refusal
        property string text
        width: 172; height: root.height
        ItemFlyout {
            id: flyout
            idleMs: 5000
            contentWidth: 336
            Label { padding: Style.gapS; text: refusal.text; wrapMode: Text.Wrap; font: Style.action }
        }
    }
}
