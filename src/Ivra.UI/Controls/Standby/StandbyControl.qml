import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A page owns it, but it covers the whole window.
Item {
    id: root
    required property StandbyViewModel viewModel

    Rectangle {
        objectName: "standby"
        parent: root.Window.contentItem
        anchors.fill: parent
        z: 1
        visible: root.viewModel.isActive || opacity > 0
        opacity: root.viewModel.isActive ? 1 : 0
        color: "black"
        onVisibleChanged: if (visible && InputMethod.visible) Window.activeFocusItem.focus = false // The touch keyboard lies above all pages.
        Behavior on opacity { NumberAnimation { duration: Style.slow } }

        Viewbox {
            id: box
            anchors.fill: parent

            ViewHost {
                width: root.viewModel.itemSize.width > 0 ? root.viewModel.itemSize.width : box.width
                height: root.viewModel.itemSize.width > 0 ? root.viewModel.itemSize.height : box.height
                content: root.viewModel.item
                onViewChanged: if (view) fadeIn.restart()
                NumberAnimation on opacity { id: fadeIn; running: false; from: 0; to: 1; duration: Style.slow }
            }
        }
        InputShield { anchors.fill: parent }
    }
}
