import QtQuick
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

// What the chosen hotspot has to say: above it, or below where there is no room. A tap closes it.
Card {
    id: root
    required property PanoramaViewModel viewModel
    readonly property HotspotViewModel hotspot: viewModel.selectedHotspot
    readonly property real middle: hotspot ? parent.width / 2 + hotspot.place.x + hotspot.offset.x : 0
    readonly property real line: hotspot ? parent.height / 2 + hotspot.place.y + hotspot.offset.y : 0
    readonly property real distance: hotspot ? Math.max(Style.touch, hotspot.size.height) / 2 + Style.gapS : 0
    readonly property real above: line - distance - height

    x: Math.max(Style.gapS, Math.min(parent.width - width - Style.gapS, middle - width / 2))
    y: Math.max(Style.gapS, Math.min(parent.height - height - Style.gapS, above >= Style.gapS ? above : line + distance))
    width: Math.min(360, parent.width - 2 * Style.gapS, text.implicitWidth + 2 * Style.gapM)
    height: Math.min(text.implicitHeight + 2 * Style.gapM, parent.height - 2 * Style.gapS)
    radius: Style.radiusControl
    color: Style.panelDeep
    visible: hotspot !== null

    PressArea {
        anchors.fill: parent
        acceptsPen: false
        onClicked: root.viewModel.CloseDescription()
    }
    ScrollArea {
        anchors { fill: parent; margins: Style.gapM }
        contentHeight: text.height
        interactive: contentHeight > height + 1 // else a tap closes it

        Label {
            id: text
            width: parent.width
            text: root.hotspot ? root.hotspot.description : ""
            wrapMode: Text.Wrap
        }
    }
}
