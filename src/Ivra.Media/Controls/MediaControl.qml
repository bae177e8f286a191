pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Media

Item {
    id: root
    required property MediaControlViewModel control
    property real radius
    readonly property bool hasFailed: control.failure !== ""
    readonly property bool isSong: control.songName !== ""
    // An item has its film's shape but for rounding, which must not show as a line.
    readonly property bool isFilled: Math.abs(control.aspectRatio * height / width - 1) < 0.02

    onWidthChanged: control.FitFramesTo(root)
    onHeightChanged: control.FitFramesTo(root)

    Rectangle {
        anchors.fill: parent
        visible: !root.isFilled || !picture.hasPicture || root.hasFailed
        radius: root.radius
        color: root.isSong ? root.control.theme.mediumDarkColor : root.control.backgroundColor
    }
    ImageEx {
        id: picture
        objectName: "picture"
        anchors.fill: parent
        visible: !root.hasFailed
        stretch: root.isFilled ? ImageEx.Fill : ImageEx.Uniform
        radius: root.radius
        source: root.isSong ? root.control.cover : root.control.frames
    }
    Notice {
        anchors { centerIn: parent; verticalCenterOffset: -Style.gapM * scale }
        width: Math.max(160, parent.width - 2 * Style.gapM)
        scale: Math.min(1, parent.width / (width + 2 * Style.gapM), parent.height / (height + 3 * Style.gapM)) // small items show it whole
        visible: root.hasFailed || root.isSong && root.control.cover.isEmpty
        isError: root.hasFailed
        icon: root.hasFailed ? "error_outline" : "music_note"
        text: root.hasFailed ? root.control.failure : root.control.songName
        advice: root.control.failureAdvice
    }
    Progress {
        anchors.centerIn: parent
        width: parent.width / 3
        visible: root.control.isDownloading
    }
    Repeater {
        model: root.control.bar && (!root.hasFailed || root.control.bar.sources.length > 0) ? 1 : 0 // A list has other entries.
        Item {
            id: overlay
            width: root.width; height: root.height
            Component.onCompleted: root.control.AttachBar(overlay)

            PressArea {
                anchors.fill: parent
                acceptsPen: false
                onClicked: root.control.bar.Show()
            }
            ControlBar {
                anchors.fill: parent
                bar: root.control.bar
                theme: root.control.theme
                radius: root.radius
                enabled: !root.control.isDownloading
            }
        }
    }
}
