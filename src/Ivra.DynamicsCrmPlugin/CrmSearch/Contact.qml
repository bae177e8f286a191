pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// Somebody's picture in a disc, or else their initials.
Rectangle {
    id: root
    property string initials
    property var picture: null // a PictureSource
    readonly property bool hasPicture: picture !== null && !picture.isEmpty

    width: 64; height: width
    radius: width / 2

    Icon {
        anchors.centerIn: parent
        visible: root.initials === "" && !root.hasPicture
        name: "person"
        size: root.width * 0.6
        color: Style.legible(Style.text, root.color, 3)
    }
    Label {
        objectName: "initials"
        anchors.centerIn: parent
        visible: !root.hasPicture
        text: root.initials
        font: Style.heading
        color: Style.legible(Style.text, root.color, 3)
    }
    Repeater {
        model: root.hasPicture ? 1 : 0
        Picture { anchors.fill: root; radius: root.radius; source: root.picture }
    }
}
