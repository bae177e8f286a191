pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What lies below a board item's content: its shadow, and the colour of whoever steers it from the audience.
Item {
    id: root

    required property ItemInstanceViewModel viewModel
    required property ViewHost content

    anchors.fill: parent
    z: -1

    Shadow {
        objectName: root.viewModel.hasAttachedShadow ? "attachedBorder" : "shadowHost"
        // Without a cast: "as ItemView" would mean the one of QtQuick here.
        visible: (root.viewModel.hasRegularShadow || root.viewModel.hasAttachedShadow) && (root.content?.view?.castsShadow ?? true) // qmllint disable
        elevation: root.viewModel.hasAttachedShadow ? Style.resting : Style.raised
    }

    Repeater {
        model: root.viewModel.isRemotelyControlled ? 1 : 0

        Rectangle {
            objectName: "remoteControlOverlay"
            anchors { fill: root; margins: -border.width }
            radius: root.viewModel.cornerRadius > 0 ? root.viewModel.cornerRadius + border.width : 0
            antialiasing: true
            color: "transparent"
            border { width: Style.gapXS; color: root.viewModel.remoteControlTheme.baseColor }
        }
    }
}
