pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Common
import Ivra.Media
import Ivra.BasePlugin

LivePicture {
    id: root
    required property LiveViewModel live

    theme: live.theme
    frames: live.frames
    isError: live.isError
    message: hasPicture ? "" : live.statusMessage

    Progress {
        anchors.centerIn: parent
        width: parent.width / 3
        visible: root.live.isStarting && !root.hasPicture && root.message === ""
    }
    Item {
        id: overlay
        anchors.fill: parent
        Component.onCompleted: root.live.AttachOverlay(overlay)

        PressArea {
            anchors.fill: parent
            acceptsPen: false
            onClicked: root.live.OnTapped()
        }
        LiveCaption { text: root.hasPicture ? root.live.statusMessage : "" }
        Item {
            anchors.fill: parent
            visible: root.live.bar.hasAudio
            ControlBar { anchors.fill: parent; bar: root.live.bar; theme: root.theme; radius: root.cornerRadius }
        }
        Card {
            x: root.live.isMenuLeft ? root.live.bar.leftShortcutActionsLength : root.width - width - root.live.bar.rightShortcutActionsLength
            y: root.height - height - Style.gapM
            width: Math.min(320, root.width - root.live.bar.leftShortcutActionsLength - root.live.bar.rightShortcutActionsLength)
            height: Math.min(rows.count * Style.touch + 2 * Style.gapS, root.height - 2 * Style.gapM)
            visible: rows.count > 0
            radius: Style.radiusControl + Style.gapXS
            color: Style.panelDeep

            ScrollList {
                id: rows
                anchors { fill: parent; margins: Style.gapS }
                model: root.live.panelRows
                delegate: ListRow {
                    required property var modelData
                    required property int index
                    width: rows.width
                    acceptsPen: false
                    icon: modelData.icon
                    text: modelData.text
                    selected: modelData.isSelected
                    onClicked: root.live.ChooseRow(index)
                }
            }
        }
    }
}
