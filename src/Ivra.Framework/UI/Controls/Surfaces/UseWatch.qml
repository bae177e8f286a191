import QtQuick

// Hears of every press and every turn of the wheel on what it lies over, and takes none. A PointHandler in a panel itself
// hears only of what no control there takes.
Item {
    id: root
    property alias hand: hand
    readonly property bool isTouched: hand.active
    readonly property bool acceptsPen: false
    signal used

    anchors.fill: parent
    z: 1

    PointHandler { id: hand; onPointChanged: root.used() }
    WheelHandler { blocking: false; onWheel: root.used() }
}
