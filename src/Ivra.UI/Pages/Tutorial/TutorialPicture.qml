pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// Items spread on a board, with the step's sign on top.
Rectangle {
    id: root
    property string icon
    property real spread

    radius: Style.radiusControl
    gradient: Gradient {
        GradientStop { position: 0; color: Style.accent }
        GradientStop { position: 1; color: Style.panelDeep }
    }
    NumberAnimation on spread { from: 0; to: 1; duration: 2 * Style.slow; easing.type: Style.easing }

    Repeater {
        model: [
            { icon: "image", x: -0.2, y: -0.29, turn: -12 },
            { icon: "play_circle", x: 0.23, y: -0.2, turn: 9 },
            { icon: "description", x: -0.22, y: 0.21, turn: 7 },
            { icon: "gesture", x: 0.19, y: 0.3, turn: -8 },
        ]

        Rectangle {
            id: sheet
            required property var modelData

            x: root.width * (0.5 + modelData.x * root.spread) - width / 2
            y: root.height * (0.5 + modelData.y * root.spread) - height / 2
            width: root.width * 0.38; height: width * 0.7
            rotation: modelData.turn * root.spread
            radius: Style.radiusItem
            color: Style.washStrong
            antialiasing: true

            Icon { anchors.centerIn: parent; name: sheet.modelData.icon; size: Style.touch; color: Style.textSoft }
        }
    }
    Card {
        anchors.centerIn: parent
        width: root.width * 0.42; height: width
        radius: Style.radiusDialog

        Icon { anchors.centerIn: parent; name: root.icon; size: parent.width * 0.55; color: Style.accent }
        Image { anchors.centerIn: parent; source: root.icon === "" ? Style.logo : ""; sourceSize { width: 128; height: 128 } }
    }
}
