import QtQuick
import Ivra.Framework.UI

// The default background: night, lit from one corner in the theme's colour.
Rectangle {
    id: root
    color: Style.accentDeep

    Image {
        anchors.fill: parent
        source: Qt.resolvedUrl("background.svg")
        sourceSize { width: root.width; height: root.height }
        fillMode: Image.PreserveAspectCrop
        horizontalAlignment: Image.AlignRight
        verticalAlignment: Image.AlignBottom
    }
}
