import QtQuick
import Ivra.Framework.UI

// A panel at an edge that a finger swipes away. It only watches: what lies in it still gets every touch.
Item {
    id: root
    default property alias content: inside.data
    property bool slideHorizontaly: true
    property bool closeOnPositiveDelta: true
    readonly property Item focusedItem: Window.activeFocusItem
    signal closeRequested
    signal userInteraction

    onFocusedItemChanged: { // the Tab key is at work in it
        let item = focusedItem
        while (item && item !== inside) item = item.parent
        if (item) userInteraction()
    }

    Item { id: inside; anchors.fill: parent }
    UseWatch {
        hand.acceptedDevices: PointerDevice.TouchScreen
        onUsed: {
            const point = hand.point
            const delta = root.slideHorizontaly ? point.scenePosition.x - point.scenePressPosition.x : point.scenePosition.y - point.scenePressPosition.y
            if (isTouched && (root.closeOnPositiveDelta ? delta : -delta) > 20) root.closeRequested()
            else root.userInteraction()
        }
    }
    HoverHandler { acceptedDevices: PointerDevice.Mouse; onPointChanged: root.userInteraction() }
}
