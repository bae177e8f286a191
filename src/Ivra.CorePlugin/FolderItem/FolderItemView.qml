import QtQuick
import Ivra.CorePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property FolderItemViewModel viewModel

    isInitialized: true
    color: Style.legible(viewModel.card.backColor, Style.text, 12)
    rimColor: Style.line

    FolderCard { anchors.fill: parent; card: root.viewModel.card }
}
