import QtQuick
import Ivra.Framework.UI

// The default background: night, lit from one corner in the theme's colour.
Rectangle {
    color: Style.accentDeep

    // Drawn once at a small size, and scaled: drawing it anew for each size of the window slows the start.
    Image {
        anchors.fill: parent
        source: Qt.resolvedUrl("background.svg")
        sourceSize { width: 960; height: 540 }
        asynchronous: true
        fillMode: Image.PreserveAspectCrop
        horizontalAlignment: Image.AlignRight
        verticalAlignment: Image.AlignBottom
    }
}
