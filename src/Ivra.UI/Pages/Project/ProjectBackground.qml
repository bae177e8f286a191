import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property ProjectBackgroundViewModel viewModel
    readonly property bool stretches: viewModel.itemSize.width <= 0

    BackgroundImage {
        objectName: "background"
        anchors.fill: parent
        source: root.viewModel.picture
        ground: Style.accentDeep
        opacity: hasPicture ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Style.slow } }
    }
    Viewbox {
        anchors.fill: parent
        ViewHost {
            objectName: "backgroundItem"
            width: root.stretches ? root.width : root.viewModel.itemSize.width
            height: root.stretches ? root.height : root.viewModel.itemSize.height
            content: root.viewModel.item
        }
    }
}
