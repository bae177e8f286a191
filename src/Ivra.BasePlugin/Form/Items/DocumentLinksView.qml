pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

Flow {
    id: root
    required property DocumentLinksViewModel viewModel
    required property FormLook colors

    spacing: Style.gapS

    Repeater {
        model: root.viewModel.documents
        ItemLink {
            id: tile
            required property DocumentLinkViewModel modelData
            readonly property string count: modelData.isFolder ? modelData.contentNumber : ""
            viewModel: modelData
            width: modelData.compact ? 200 : 178
            height: modelData.compact ? Style.touch : 100
            acceptsPen: true
            holdsPress: true
            subname: modelData.compact ? "" : count
            icon: modelData.compact || hasPicture ? "" : modelData.isFolder ? "folder" : modelData.extensionIcon
            picture: modelData.compact || !modelData.hasPreview ? undefined : modelData.preview
            onClicked: modelData.Show(tile)
        }
    }
}
