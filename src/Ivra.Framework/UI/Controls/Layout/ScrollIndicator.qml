import QtQuick
import Ivra.Framework.UI

// Shows that there is more, and where one is. It needs no hover: it stays while its view can scroll.
Rectangle {
    id: root
    required property Flickable view
    property bool horizontal: false
    property bool overPaper: false
    readonly property real shown: horizontal ? view.visibleArea.widthRatio : view.visibleArea.heightRatio
    readonly property real passed: horizontal ? view.visibleArea.xPosition : view.visibleArea.yPosition
    readonly property real room: (horizontal ? view.width : view.height) - 2 * Style.gapXS
    readonly property real length: Math.min(room, Math.max(Style.gapXL, shown * room))
    readonly property real offset: Style.gapXS + (room - length) * Math.max(0, Math.min(1, passed / (1 - shown) || 0))

    parent: view
    x: horizontal ? offset : view.width - width - 2
    y: horizontal ? view.height - height - 2 : offset
    z: 1
    width: horizontal ? length : 4
    height: horizontal ? 4 : length
    radius: 2
    visible: shown > 0 && shown < 0.999
    color: overPaper ? Style.ink : Style.text
    opacity: view.moving ? 0.6 : 0.25
    Behavior on opacity { NumberAnimation { duration: Style.normal } }
}
