pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.CorePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property FolderItemViewModel viewModel

    isInitialized: true
    color: Style.legible(viewModel.backColor, Style.text, 12)
    rimColor: Style.line

    Item {
        id: header
        width: Math.max(0, root.width / scale - 2 * Style.touch - Style.gapXS) // the board's buttons lie in that corner
        height: Style.control
        scale: Math.min(1, root.width / 300)
        transformOrigin: Item.TopLeft

        ChromeButton {
            id: back
            anchors.verticalCenter: parent.verticalCenter
            x: Style.gapXS
            visible: root.viewModel.hasParent
            icon: "arrow_back"
            accessibleName: Res.Get("Folder.Back")
            hasBackground: false
            inverse: true
            command: root.viewModel.backCommand
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            x: back.visible ? back.x + back.width : Style.gapM
            width: parent.width - x

            Label { width: parent.width; visible: text !== ""; text: root.viewModel.breadCrumbTrail; elide: Text.ElideLeft; font: Style.caption; color: Style.textSoft }
            Label { objectName: "title"; width: parent.width; text: root.viewModel.label; font: Style.action }
        }
    }

    // The tiles shrink to fit the card while they can be read and hit; from there on they scroll.
    ScrollGrid {
        id: grid
        objectName: "tiles"
        readonly property int columns: Math.min(root.viewModel.maxElementsPerColumn, Math.max(2, Math.floor(root.width / 96)))

        y: header.height * header.scale
        x: 5 * scale
        width: root.viewModel.MaxWidth(columns) - 10
        height: (root.height - y) / scale - Style.gapS
        scale: Math.max(1, root.width) / (width + 10)
        transformOrigin: Item.TopLeft
        cellWidth: Math.floor(width / columns)
        cellHeight: Math.round(0.7 * Math.max(cellWidth, 200))
        model: root.viewModel.items

        delegate: Item {
            id: cell
            required property FolderItemLinkViewModel modelData
            width: grid.cellWidth
            height: grid.cellHeight
            Component.onCompleted: modelData.Initialize()

            ItemLink {
                id: tile
                anchors { fill: parent; margins: 5 }
                viewModel: cell.modelData
                acceptsPen: false
                command: cell.modelData.showCommand
                commandParameter: tile
            }
        }
    }

    Notice {
        anchors.centerIn: parent
        visible: root.viewModel.items.count === 0
        scale: header.scale
        width: 260
        icon: "folder_open"
        text: Res.Get("Folder.Empty")
    }
}
