import QtQuick
import Ivra.Framework.UI

// The default background: night, lit from one corner in the theme's colour.
Item {
    // Drawn once at a small size, and scaled: drawing it anew for each size of the window slows the start.
    BackgroundImage {
        anchors { right: parent.right; bottom: parent.bottom }
        width: Math.max(parent.width, parent.height * 16 / 9); height: width * 9 / 16
        source: Qt.resolvedUrl("background.svg")
        maxDecodeSize: 270
        ground: Style.accentDeep
    }
}
