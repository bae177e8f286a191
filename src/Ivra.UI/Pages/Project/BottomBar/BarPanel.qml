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
        anchors.fill: parent
        leftMargin: Style.gapL
        rightMargin: Style.gapL
        orientation: ListView.Horizontal
        spacing: Style.gapS
        currentIndex: -1
        model: root.wasShown ? root.selector.links : null
        delegate: BarTile {
            id: tile
            width: 172
            height: tiles.height
            onRefused: message => {
                warning.text = message
                flyout.x = tile.mapToItem(root, 0, 0).x
                flyout.open()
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
    Flyout {
        id: flyout
        idleMs: 5000
        focus: false
        padding: Style.gapM
        contentWidth: warning.width
        contentHeight: warning.height
        Label { id: warning; width: 320; wrapMode: Text.Wrap; font: Style.action }
    }
}
