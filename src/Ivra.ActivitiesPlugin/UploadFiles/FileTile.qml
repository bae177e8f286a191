import QtQuick
import Ivra.Framework.UI

// A file that somebody has sent, or the folder of all their files.
BoardButton {
    id: root
    property color tint
    property string name
    property alias icon: glyph.name
    property string badge
    property alias preview: picture.source
    property bool isLoading: false
    property real progress: -1

    width: 130
    height: 130
    radius: Style.radiusItem
    fill: tint
    overPaper: true
    accessibleName: name

    Icon { id: glyph; anchors.centerIn: parent; anchors.verticalCenterOffset: -14; visible: !picture.hasPicture; size: 48; color: Style.ink }
    Picture { id: picture; anchors { fill: parent; margins: 4; bottomMargin: 34 } radius: root.radius - 4 }
    Progress { anchors { left: parent.left; right: parent.right; bottom: title.top; margins: Style.gapS } overPaper: true; visible: root.isLoading; value: root.progress }
    Label {
        id: title
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapS }
        horizontalAlignment: Text.AlignHCenter
        maximumLineCount: 1
        text: root.name
        font: Style.caption
        color: Style.ink
    }
    Plate {
        anchors { right: parent.right; top: parent.top; margins: Style.gapXS }
        width: Math.max(height, count.implicitWidth + Style.gapS)
        height: 30
        radius: height / 2
        visible: root.badge !== ""
        color: Style.scrim
        Label { id: count; anchors.centerIn: parent; text: root.badge; font: Style.label }
    }
}
