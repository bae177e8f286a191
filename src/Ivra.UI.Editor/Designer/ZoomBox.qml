import QtQuick
import Ivra.Framework.UI

// Shows its content over the whole of it, or zooms in until `target`, which lies in the middle, fills it. Zoomed, it
// scrolls.
Flickable {
    id: root
    property Item target
    property real targetScale: 1 // of the target in the box
    property bool zoom: false
    readonly property real factor: !zoom || !target || target.width <= 0 || target.height <= 0 ? 1
        : Math.min(width / (target.width * targetScale * 1.1), height / (target.height * targetScale * 1.1))
    default property alias content: sheet.data

    function centre() {
        contentX = (contentWidth - width) / 2
        contentY = (contentHeight - height) / 2
    }

    contentWidth: width * factor
    contentHeight: height * factor
    interactive: factor > 1
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    onContentWidthChanged: centre()
    onContentHeightChanged: centre()

    Item {
        id: sheet
        width: root.width
        height: root.height
        scale: root.factor
        transformOrigin: Item.TopLeft
        Behavior on scale { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
    }
}
