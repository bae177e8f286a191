pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Media
import Ivra.BasePlugin

ItemView {
    id: root
    required property AudioVideoViewModel viewModel

    isInitialized: viewModel.isInitialized

    Repeater {
        model: root.viewModel.control ? 1 : 0
        MediaControl {
            width: root.width; height: root.height
            control: root.viewModel.control
            radius: root.cornerRadius
        }
    }
    Repeater {
        model: root.viewModel.control ? 0 : 1
        Rectangle {
            width: root.width; height: root.height
            radius: root.cornerRadius
            color: root.viewModel.theme.mediumDarkColor

            Icon { anchors.centerIn: parent; name: "music_note"; size: parent.height / 4; color: Style.textSoft }
            Picture { anchors.fill: parent; radius: root.cornerRadius; source: root.viewModel.still }
        }
    }
    AnnotationSite {
        anchors.fill: parent
        isInputEnabled: root.viewModel.takesInk
    }

    // Near the item's buttons, one of which plays on, and on the screen as they are.
    Card {
        id: notice
        property rect seen // of the item

        x: root.viewModel.isMenuLeft ? seen.left + Style.row : seen.right - width - Style.row
        y: Math.max(seen.top + Style.gapS, seen.bottom - height - Style.row)
        width: hint.width + 2 * Style.gapM
        height: hint.height + 2 * Style.gapM
        radius: Style.radiusControl
        color: Style.panelDeep
        visible: opacity > 0
        opacity: root.viewModel.showHint ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Style.normal } }
        onVisibleChanged: {
            const room = root.mapFromItem(null, root.room)
            const x = Math.max(0, room.left), y = Math.max(0, room.top)
            seen = Qt.rect(x, y, Math.min(root.width, room.right) - x, Math.min(root.height, room.bottom) - y)
        }

        Column {
            id: hint
            anchors.centerIn: parent
            width: Math.max(120, Math.min(Math.max(paused.implicitWidth, next.visible ? next.implicitWidth : 0), notice.seen.width - 2 * Style.row))
            spacing: Style.gapS

            Label {
                id: paused
                width: parent.width
                text: Res.Get("AudioVideo.Timestamp.Paused")
                font: Style.label
                wrapMode: Text.Wrap
            }
            TextButton {
                id: next
                width: parent.width
                visible: text !== ""
                acceptsPen: false
                icon: "skip_next"
                text: root.viewModel.nextMedia
                onClicked: root.viewModel.JumpToNextMedia()
            }
        }
    }
}
