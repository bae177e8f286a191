import QtQuick
import Ivra.Framework.UI

// Opens beside a row of a side bar, on the side of the board.
Flyout {
    id: root
    required property bool toTheLeft
    default property alias rows: column.data

    x: toTheLeft ? -width - Style.gapM : (parent?.width ?? 0) + Style.gapM
    y: -padding
    contentWidth: 320
    contentHeight: Math.min(column.height, 11.5 * Style.touch)
    contentData: ScrollArea {
        anchors.fill: parent
        contentHeight: column.height
        onContentYChanged: root.keepOpen()
        Column { id: column; width: root.contentWidth }
    }
}
