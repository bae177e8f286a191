import QtQuick
import Ivra.Framework.UI

// A list that scrolls only when it has to, so that on the board a short one leaves drags to its item.
ListView {
    id: root
    property bool overPaper: false
    readonly property Item focusedItem: Window.activeFocusItem

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.AutoFlickIfNeeded
    highlightMoveDuration: Style.normal
    Accessible.role: Accessible.List
    onFocusedItemChanged: RowFocus.Follow(root, focusedItem, orientation === ListView.Horizontal)

    ScrollIndicator { view: root; horizontal: root.orientation === ListView.Horizontal; overPaper: root.overPaper }
}
