import QtQuick
import Ivra.Framework.UI

// Scrolls whatever is too large for it, and follows the keyboard's focus. Give it a contentHeight or contentWidth.
Flickable {
    id: root
    property bool overPaper: false
    readonly property Item focusedItem: Window.activeFocusItem

    function reveal(top: real, extent: real) {
        const wanted = Math.min(top - Style.gapS, Math.max(contentY, top + extent + Style.gapS - height))
        contentY = Math.max(0, Math.min(wanted, contentHeight - height))
    }

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.AutoFlickIfNeeded
    onFocusedItemChanged: {
        let item = focusedItem
        while (item && item !== contentItem) item = item.parent
        if (item && focusedItem.height < height) reveal(focusedItem.mapToItem(item, 0, 0).y, focusedItem.height)
    }

    ScrollIndicator { view: root; overPaper: root.overPaper }
    ScrollIndicator { view: root; horizontal: true; overPaper: root.overPaper }
}
