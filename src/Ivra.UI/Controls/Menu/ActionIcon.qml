pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// An action's own view, or else its icon, with either a fill under it or a status on its corner.
Item {
    id: root
    required property MenuAction action
    required property color color
    property int size: Style.icon
    property bool hasOwnView: false

    anchors.centerIn: parent
    width: size
    height: size

    Repeater {
        model: String(root.action.iconView) !== "" ? 1 : 0
        ViewHost {
            width: root.size; height: root.size
            initialProperties: ({ action: root.action })
            address: String(root.action.iconView)
            onViewChanged: {
                root.hasOwnView = view !== null
                if (view && "color" in view) view.color = Qt.binding(() => root.color)
            }
            Component.onDestruction: root.hasOwnView = false
        }
    }
    Repeater {
        model: !root.hasOwnView && root.action.fillIcon !== "" ? 1 : 0
        Icon { objectName: "fillIcon"; size: root.size; name: root.action.fillIcon; color: root.action.fillColor }
    }
    Icon {
        visible: !root.hasOwnView
        size: root.size
        name: root.action.icon
        color: root.action.iconColor.valid ? root.action.iconColor : root.color
    }
    Repeater {
        model: !root.hasOwnView && root.action.fillIcon === "" && root.action.statusIcon !== "" ? 1 : 0
        Icon {
            x: root.size * 0.55; y: x
            size: root.size * 0.65
            name: root.action.statusIconBackground
            color: root.action.statusIconBackgroundColor

            Icon { objectName: "statusIcon"; anchors.centerIn: parent; size: root.size * 0.45; name: root.action.statusIcon }
        }
    }
}
