pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

// The files of a model: each can be looked at alone, or hidden.
Plate {
    id: root
    required property var groups
    property var theme: Style.theme
    property real maximumHeight: 400
    property real longestName

    implicitWidth: Style.touch + longestName + 2 * Style.gapS
    height: Math.min(maximumHeight, groups.count * Style.touch)
    radius: Style.radiusControl
    color: Style.alpha(Style.legible(theme.darkDarkColor, Style.text, 12), 0.86)

    ScrollList {
        anchors.fill: parent
        interactive: contentHeight > height + 1
        cacheBuffer: root.groups.count * Style.touch // all names count for the width, or it would grow while somebody scrolls
        model: root.groups
        delegate: Item {
            id: entry
            required property Obj3DGroupViewModel modelData
            width: root.width; height: Style.touch

            BoardButton {
                id: eye
                width: Style.touch; height: Style.touch
                accessibleName: Res.Format(entry.modelData.isVisible ? "3D.Object.Hide" : "3D.Object.Show", [entry.modelData.name])
                command: entry.modelData.hideObjectCommand

                Icon {
                    anchors.centerIn: parent
                    name: entry.modelData.isVisible ? "visibility" : "visibility_off"
                    color: entry.modelData.isVisible ? Style.text : Style.textSoft
                }
            }
            BoardButton {
                x: eye.width
                width: parent.width - x; height: Style.touch
                fill: entry.modelData.hasFocus ? Style.washStrong : "transparent"
                accessibleName: Res.Format("3D.Object.Focus", [entry.modelData.name])
                command: entry.modelData.focusObjectCommand

                Rectangle {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: entry.modelData.hasFocus
                    width: 4; height: parent.height - 2 * Style.gapM; radius: 2
                    color: Style.glow
                }
                Label {
                    Component.onCompleted: root.longestName = Math.max(root.longestName, Math.ceil(implicitWidth))
                    anchors { left: parent.left; right: parent.right; margins: Style.gapS; verticalCenter: parent.verticalCenter }
                    text: entry.modelData.name
                    font: Style.action
                    color: entry.modelData.isVisible ? Style.text : Style.textSoft
                }
            }
        }
    }
}
