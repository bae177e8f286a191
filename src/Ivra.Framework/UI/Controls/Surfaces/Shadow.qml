import QtQuick
import Ivra.Framework.UI

// One blurred nine-patch, scaled to the elevation: no layer and no blur at run time.
// Declare it inside what casts it.
BorderImage {
    property real elevation: Style.raised
    // The picture's corners fit around a low card only when they are smaller.
    readonly property real reach: Math.min(elevation, Math.max(1, Math.min(parent.width, parent.height) / 2.4))

    z: -1
    anchors { centerIn: parent; verticalCenterOffset: reach * 0.16 }
    scale: reach / 50
    width: parent.width / scale + 120
    height: parent.height / scale + 120
    border { left: 120; top: 120; right: 120; bottom: 120 }
    source: Qt.resolvedUrl("shadow.png")
    opacity: 0.4
}
