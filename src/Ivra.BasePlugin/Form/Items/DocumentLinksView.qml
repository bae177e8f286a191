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
            readonly property string sign: modelData.isFolder ? "folder" : modelData.extensionIcon
            viewModel: modelData
            name: modelData.compact ? "" : modelData.name
            accessibleName: modelData.name
            width: modelData.compact ? 200 : 178
            height: modelData.compact ? Style.touch : 100
            acceptsPen: true
            holdsPress: true
            subname: modelData.compact ? "" : count
            icon: modelData.compact || hasPicture ? "" : sign
            picture: modelData.compact || !modelData.hasPreview ? undefined : modelData.preview
            onClicked: root.viewModel.Show(modelData, tile)

            Row { // all in one line
                anchors { fill: parent; leftMargin: Style.gapS; rightMargin: Style.gapM }
                visible: tile.modelData.compact
                spacing: Style.gapS
                Icon { id: kind; anchors.verticalCenter: parent.verticalCenter; size: 24; name: tile.modelData.hasIcon ? "" : tile.sign }
                Label { anchors.verticalCenter: parent.verticalCenter; width: parent.width - kind.width - number.width - 2 * parent.spacing; text: tile.modelData.name; font: Style.label }
                Label { id: number; anchors.verticalCenter: parent.verticalCenter; text: tile.count; font: Style.caption }
            }
        }
    }
}
