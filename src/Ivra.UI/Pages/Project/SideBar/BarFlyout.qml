pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// Opens beside a row of a side bar, on the side of the board.
ItemFlyout {
    id: root
    default property Component rows

    isBeside: true
    idleMs: 15000
    contentWidth: 320
    Keys.onUpPressed: Window.activeFocusItem.nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    Keys.onDownPressed: Window.activeFocusItem.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    content: ScrollArea {
        implicitHeight: Math.min(column.height, 11.5 * Style.touch)
        contentHeight: column.height
        Column {
            id: column
            width: parent.width
            Repeater { model: 1; delegate: root.rows } // Qt 6.4's Loader refuses a bound component.
        }
    }
}
