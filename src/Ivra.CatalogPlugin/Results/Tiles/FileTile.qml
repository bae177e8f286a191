import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The picture or the icon of a document, above its name.
ResultCard {
    id: root

    Icon {
        anchors.centerIn: root.pictureArea
        visible: !root.hasPicture
        name: root.viewModel.extensionIcon || "folder"
        size: 48
        color: Style.legible(root.viewModel.theme.darkColor, Style.paper, 4.6)
    }
}
