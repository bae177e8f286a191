import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// The tile of a link to an item: its preview behind the name, or its icon above it, and the sign of its kind.
Tile {
    id: root
    required property ItemLinkViewModel viewModel
    readonly property bool showsPicture: hasPicture || viewModel.hasIcon
    property real badgeInset: 0 // from the right edge, for a button that lies there

    name: viewModel.name
    subname: viewModel.subname
    theme: viewModel.theme
    picture: viewModel.hasPreview ? viewModel.preview : undefined
    icon: viewModel.hasExtensionIcon && !showsPicture ? viewModel.extensionIcon : ""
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
    Plate {
        objectName: "extensionIcon"
        anchors { top: parent.top; right: parent.right; margins: Style.gapS; rightMargin: Style.gapS + root.badgeInset }
        visible: root.viewModel.hasExtensionIcon && root.showsPicture && type.name !== ""
        width: 30; height: width; radius: width / 2
        color: Style.legible(root.theme.darkColor, Style.text, 4.6)

        Icon { id: type; anchors.centerIn: parent; size: 18; name: root.viewModel.extensionIcon }
    }
}
