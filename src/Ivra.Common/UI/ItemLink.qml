import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// The tile of a link to an item: its preview behind the name, or its icon above it.
Tile {
    id: root
    required property ItemLinkViewModel viewModel

    name: viewModel.name
    subname: viewModel.subname
    theme: viewModel.theme
    picture: viewModel.hasPreview ? viewModel.preview : undefined
    fill: Style.legible(root.theme.mediumDarkColor, Style.text, 9)

    Shadow { elevation: Style.resting }
    ImageEx {
        objectName: "ilv"
        visible: root.viewModel.hasIcon
        source: root.viewModel.icon
        x: root.padding
        y: root.padding
        width: Math.min(root.width, root.height) * (root.subname === "" ? 0.44 : 0.34)
        height: width
    }
}
