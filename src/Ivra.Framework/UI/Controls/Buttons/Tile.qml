import QtQuick
import Ivra.Framework.UI

// A link to a universe, a category or an item: its picture, or else an icon, and its name.
Pressable {
    id: root
    property alias picture: image.source
    property bool showsWholePicture: false // also an upright one, which leaves room beside it
    property alias icon: glyph.name
    property alias name: title.text
    property alias nameLines: title.maximumLineCount
    property alias subname: second.text
    property var theme: Style.theme
    property int entrance: 0 // its place in the order of appearing, from 1; 0 is there at once
    readonly property bool large: height >= 200
    readonly property int padding: large ? Style.gapL : width > 240 ? Style.gapM : 12
    readonly property bool hasPicture: image.hasPicture
    readonly property color shade: Style.mix(Style.night, theme.darkDarkColor, 0.25)

    implicitWidth: 140
    implicitHeight: 140
    radius: Style.radiusItem
    fill: overPaper ? Style.panel : Style.wash
    accessibleName: name
    Accessible.description: subname

    Picture {
        id: image
        anchors.fill: parent
        radius: root.radius
        onImageOpened: if (root.showsWholePicture) stretch = aspectRatio < 1 ? ImageEx.Uniform : ImageEx.UniformToFill
    }
    Rectangle {
        anchors { fill: parent; margins: -0.5 } // over the picture's soft edge too
        visible: root.hasPicture && root.name !== ""
        radius: root.radius
        gradient: Gradient {
            GradientStop { position: Math.max(0, (texts.y - 48) / root.height); color: Style.alpha(root.shade, 0) }
            GradientStop { position: Math.max(0.01, (texts.y - 22) / root.height); color: Style.alpha(root.shade, 0.24) }
            GradientStop { position: (texts.y + 2) / root.height; color: Style.alpha(root.shade, 0.78) }
            GradientStop { position: 1; color: Style.alpha(root.shade, 0.88) }
        }
    }
    Plate { anchors.fill: parent; radius: root.radius; rimColor: Style.line }
    Icon { id: glyph; visible: !root.hasPicture; x: root.padding - 3; y: root.padding; size: root.large ? Style.iconLarge : 32 }
    Column {
        id: texts
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: root.padding; bottomMargin: root.padding - 3 }
        Label { id: title; width: parent.width; font: root.large && root.width > 400 ? Style.title : root.width > 240 ? Style.heading : Style.label; wrapMode: Text.Wrap; maximumLineCount: 2 }
        Label { id: second; width: parent.width; visible: text !== ""; font: Style.caption; wrapMode: Text.Wrap; maximumLineCount: title.lineCount > 1 ? 1 : 2 }
    }

    SequentialAnimation {
        running: root.entrance > 0
        PropertyAction { target: root; property: "opacity"; value: 0 }
        PauseAnimation { duration: root.entrance * Style.stagger }
        ParallelAnimation {
            NumberAnimation { target: root; property: "opacity"; to: 1; duration: Style.slow }
            NumberAnimation { target: root; property: "scale"; from: 0.9; to: 1; duration: Style.slow; easing.type: Style.easing }
        }
    }
}
