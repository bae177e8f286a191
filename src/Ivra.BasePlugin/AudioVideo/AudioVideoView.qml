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

    // Near the item's buttons, one of which plays on.
    Card {
        x: root.viewModel.isMenuLeft ? Style.row : root.width - width - Style.row
        y: Math.max(Style.gapS, root.height - height - Style.row)
        width: hint.width + 2 * Style.gapM
        height: hint.height + 2 * Style.gapM
        radius: Style.radiusControl
        color: Style.panelDeep
        visible: opacity > 0
        opacity: root.viewModel.showHint ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Style.normal } }

        Column {
            id: hint
            anchors.centerIn: parent
            width: Math.max(120, Math.min(Math.max(paused.implicitWidth, next.visible ? next.implicitWidth : 0), root.width - 2 * Style.row))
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
