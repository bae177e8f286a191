import QtQuick
import Ivra.Framework.UI

// Tiles that fill their parent together: large while they are few, and smaller as more come. Where they would become too
// small for a finger, they scroll instead, and only those in sight exist. A tile that changes its place glides there.
ScrollGrid {
    id: root
    required property real magnification // of a pixel here, on the board
    required property real tile // the side of a tile, as it is drawn
    property real squareness: 1.15

    readonly property int wanted: Math.max(1, Math.min(count, Math.ceil(Math.sqrt(count) * squareness)))
    readonly property real fitting: Math.min(2, parent.width / (wanted * tile), parent.height / (Math.ceil(count / wanted) * tile))
    readonly property real smallest: Math.min(1, Style.touch / (tile * magnification))
    readonly property real zoom: Math.max(fitting, smallest)
    readonly property int columns: fitting < smallest ? Math.max(1, Math.floor(parent.width / cellWidth)) : wanted

    anchors.centerIn: parent
    width: columns * cellWidth + 0.5
    height: Math.min(parent.height, Math.ceil(count / columns) * cellHeight)
    cellWidth: tile * zoom
    cellHeight: cellWidth
    cacheBuffer: 0

    move: Transition { NumberAnimation { properties: "x,y"; duration: Style.slow; easing.type: Style.easing } }
    displaced: Transition { NumberAnimation { properties: "x,y"; duration: Style.slow; easing.type: Style.easing } }
}
