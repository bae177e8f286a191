import QtQuick
import Ivra.Framework.UI

// A side bar's panel. It tells that somebody scrolls or points in it, so that the bar stays open.
ScrollArea {
    id: root
    signal pageScrolling

    onContentYChanged: pageScrolling()
    HoverHandler { onPointChanged: root.pageScrolling() }
    PointHandler { onPointChanged: root.pageScrolling() }
}
