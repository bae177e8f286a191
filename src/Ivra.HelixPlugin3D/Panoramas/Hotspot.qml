import QtQuick
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

// A hotspot at its place in the scene. One that is moved aside has a line to that place.
Item {
    id: root
    required property HotspotViewModel modelData
    required property PanoramaViewModel viewModel
    required property Item area
    readonly property point offset: modelData.offset
    readonly property real distance: Math.hypot(offset.x, offset.y)

    x: area.width / 2 + modelData.place.x
    y: area.height / 2 + modelData.place.y
    visible: modelData.isVisible

    Rectangle {
        visible: root.distance > 0
        y: -height / 2
        width: root.distance; height: 2
        transformOrigin: Item.Left
        rotation: Math.atan2(root.offset.y, root.offset.x) * 180 / Math.PI
        color: Style.text
        antialiasing: true
    }
    BoardButton {
        id: button
        x: root.offset.x - width / 2
        y: root.offset.y - height / 2
        width: Math.max(Style.touch, root.modelData.size.width)
        height: Math.max(Style.touch, root.modelData.size.height)
        accessibleName: root.modelData.title || root.modelData.description || Res.Get("3D.Panorama.Hotspot")
        onClicked: root.viewModel.Tap(root.modelData, button)

        Picture {
            anchors.centerIn: parent
            width: root.modelData.size.width; height: root.modelData.size.height
            source: root.modelData.picture
        }
    }
    Plate {
        x: root.offset.x - width / 2
        y: root.offset.y + button.height / 2
        width: title.width + 2 * Style.gapS
        height: title.height + Style.gapS
        radius: Style.radiusControl
        visible: root.modelData.title !== ""
        color: Style.alpha(Style.panelDeep, 0.86)

        Label {
            id: title
            anchors.centerIn: parent
            width: Math.min(implicitWidth, 240)
            text: root.modelData.title
            font: Style.label
        }
    }
}
