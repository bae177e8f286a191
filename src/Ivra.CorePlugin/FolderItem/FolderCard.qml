pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.CorePlugin
import Ivra.Framework.UI

// A folder's name, its way back, and the tiles of what it holds.
Item {
    id: root
    required property FolderCardViewModel card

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
            visible: root.card.hasParent
            icon: "arrow_back"
            accessibleName: Res.Get("Folder.Back")
            hasBackground: false
            inverse: true
            command: root.card.backCommand
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            x: back.visible ? back.x + back.width : 10 // above the tiles
            width: parent.width - x

            Label { width: parent.width; visible: text !== ""; text: root.card.breadCrumbTrail; elide: Text.ElideLeft; font: Style.caption; color: Style.textSoft }
            Label { objectName: "title"; width: parent.width; text: root.card.label; font: Style.action }
        }
    }

    // The tiles shrink to fit the card while they can be read and hit; from there on they scroll.
    ScrollGrid {
        id: grid
        objectName: "tiles"
        readonly property int columns: Math.min(root.card.maxElementsPerColumn, Math.max(2, Math.floor(root.width / 96)))

        y: header.height * header.scale
        x: 5 * scale
        width: root.card.MaxWidth(columns) - 10
        height: (root.height - y) / scale - Style.gapS
        scale: Math.max(1, root.width) / (width + 10)
        transformOrigin: Item.TopLeft
        cellWidth: Math.floor(width / columns)
        cellHeight: Math.round(0.7 * Math.max(cellWidth, 200))
        model: root.card.items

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
                nameLines: subname === "" && !viewModel.hasIcon ? 3 : 2 // below the icon
                acceptsPen: false
                command: cell.modelData.showCommand
                commandParameter: tile
            }
        }
    }

    Notice {
        anchors.centerIn: parent
        visible: root.card.items.count === 0
        scale: header.scale
        width: 260
        icon: "folder_open"
        text: Res.Get("Folder.Empty")
    }
}
