import QtQuick
import Ivra.Framework.UI

GridView {
    id: root
    property bool overPaper: false
    readonly property Item focusedItem: Window.activeFocusItem

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.AutoFlickIfNeeded
    Accessible.role: Accessible.List
    onFocusedItemChanged: RowFocus.Follow(root, focusedItem, flow === GridView.FlowTopToBottom)

    ScrollIndicator { view: root; horizontal: root.flow === GridView.FlowTopToBottom; overPaper: root.overPaper }
}
