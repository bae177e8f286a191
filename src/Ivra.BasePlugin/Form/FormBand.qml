import QtQuick
import Ivra.Framework.UI

// The picture at the head or the foot of a form, which fades into its background.
Item {
    id: root
    property alias source: picture.source
    property color background
    property bool isFooter: false

    height: visible ? 130 : 0

    Picture { id: picture; anchors.fill: parent; radius: 0 }
    Rectangle {
        anchors.fill: parent
        rotation: root.isFooter ? 180 : 0
        gradient: Gradient {
            GradientStop { position: 0; color: Style.alpha(root.background, 0.1) }
            GradientStop { position: 0.5; color: Style.alpha(root.background, 0.5) }
            GradientStop { position: 1; color: Style.alpha(root.background, 1) }
        }
    }
}
