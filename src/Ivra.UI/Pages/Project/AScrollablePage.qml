import Ivra.Framework.UI

// A side bar's panel. It tells that somebody scrolls in it, so that the bar stays open.
ScrollArea {
    signal pageScrolling

    onContentYChanged: pageScrolling()
}
