import QtQuick
import Ivra.CorePlugin
import Ivra.Framework.UI

Rectangle {
    id: root
    required property FolderItemDesignerViewModel viewModel

    radius: Style.radiusItem
    color: Style.legible(viewModel.card.backColor, Style.text, 12)
    border.color: Style.line

    FolderCard { anchors.fill: parent; card: root.viewModel.card }
}
