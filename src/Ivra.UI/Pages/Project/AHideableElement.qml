import QtQuick

// A panel at an edge that a finger swipes away. It only watches: what lies in it still gets every touch.
Item {
    id: root
    default property alias content: inside.data
    property bool slideHorizontaly: true
    property bool closeOnPositiveDelta: true
    signal closeRequested
    signal userInteraction

    Item { id: inside; anchors.fill: parent }
    Item {
        anchors.fill: parent
        PointHandler {
            acceptedDevices: PointerDevice.TouchScreen
            onPointChanged: {
                if (!active) return
                const delta = root.slideHorizontaly ? point.scenePosition.x - point.scenePressPosition.x : point.scenePosition.y - point.scenePressPosition.y
                if ((root.closeOnPositiveDelta ? delta : -delta) > 20) root.closeRequested()
                else root.userInteraction()
            }
        }
    }
    HoverHandler { acceptedDevices: PointerDevice.Mouse; onPointChanged: root.userInteraction() }
}
