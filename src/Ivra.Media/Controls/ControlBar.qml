pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Ivra.Framework.UI
import Ivra.Media

// Give it the whole item: the strip lies along the bottom, and the playlist opens above it, turned as the item is.
Item {
    id: root
    required property ControlBarViewModel bar
    property var theme: Colors.defaultTheme
    property real radius
    readonly property bool hasList: bar.sources.length > 0
    // What is left for the slider and its two times. A small item does without the times, then without previous and next.
    readonly property real room: strip.width - Style.touch * (hasList ? 4 : 1)

    component BarButton: ChromeButton { hasBackground: false; inverse: true }
    component Time: Label { font: Style.caption; color: Style.text }

    visible: opacity > 0
    opacity: bar.isShown ? 1 : 0
    Behavior on opacity { NumberAnimation { duration: Style.normal } }

    Rectangle {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: Math.min(root.height, 2 * Style.touch)
        radius: root.radius
        gradient: Gradient {
            GradientStop { position: 0; color: Style.alpha(root.theme.darkDarkColor, 0) }
            GradientStop { position: 0.55; color: Style.alpha(root.theme.darkDarkColor, 0.6) }
            GradientStop { position: 1; color: Style.alpha(root.theme.darkDarkColor, 0.75) }
        }
    }
    RowLayout {
        id: strip
        anchors {
            left: parent.left; leftMargin: root.bar.leftShortcutActionsLength
            right: parent.right; rightMargin: root.bar.rightShortcutActionsLength
            bottom: parent.bottom; bottomMargin: Style.gapXS
        }
        spacing: 0

        BarButton {
            visible: root.hasList && root.room > 80
            icon: "skip_previous"
            accessibleName: Res.Get("Media.Previous")
            onClicked: root.bar.Previous()
        }
        BarButton {
            visible: root.hasList && root.room > 80
            icon: "skip_next"
            accessibleName: Res.Get("Media.Next")
            onClicked: root.bar.Next()
        }
        Time {
            Layout.minimumWidth: duration.implicitWidth + Style.gapS // The slider stands still while digits change.
            visible: duration.visible
            text: root.bar.positionText
        }
        SliderEx {
            Layout.fillWidth: true
            visible: root.bar.hasTimeLine
            acceptsPen: false
            color: root.theme.lightAccentColor
            accessibleName: Res.Get("Media.Position")
            maximum: root.bar.duration
            value: root.bar.position
            onPressedChanged: root.bar.HoldSlider(pressed)
            onMoved: seconds => root.bar.MoveSlider(seconds)
        }
        Time {
            id: duration
            Layout.leftMargin: Style.gapS
            visible: root.bar.hasTimeLine && root.room > 200
            text: root.bar.durationText
        }
        BarButton {
            Layout.alignment: Qt.AlignRight
            visible: root.bar.hasAudio
            icon: root.bar.isMuted ? "volume_off" : "volume_up"
            accessibleName: Res.Get(root.bar.isMuted ? "Media.Unmute" : "Media.Mute")
            onClicked: root.bar.ToggleMute()
        }
        BarButton {
            visible: root.hasList
            icon: "playlist_play"
            accessibleName: Res.Get("Media.List")
            onClicked: root.bar.ToggleList()
        }
    }
    Repeater {
        model: root.bar.isListOpen ? 1 : 0
        Card {
            x: strip.x + strip.width - width; y: strip.y - height
            width: Math.min(280, strip.width)
            height: Math.min(list.contentHeight + 2 * Style.gapS, strip.y - Style.gapS)
            radius: Style.radiusControl + Style.gapXS
            color: Style.panelDeep

            ScrollList {
                id: list
                anchors { fill: parent; margins: Style.gapS }
                model: root.bar.sources
                onContentYChanged: root.bar.KeepShown()
                delegate: ListRow {
                    required property string modelData
                    required property int index
                    width: list.width
                    text: modelData
                    selected: index === root.bar.sourceIndex
                    onClicked: root.bar.Choose(index)
                }
            }
        }
    }
}
