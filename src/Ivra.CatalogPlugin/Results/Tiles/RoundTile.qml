import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A round picture, with the name below it.
BoardButton {
    id: root
    required property CatalogItemLinkViewModel viewModel

    radius: Style.radiusItem
    accessibleName: viewModel.name
    onClicked: viewModel.Show(root)

    Rectangle {
        id: disc
        anchors.horizontalCenter: parent.horizontalCenter
        width: parent.height - caption.height - Style.gapXS; height: width; radius: width / 2
        color: Style.legible(root.viewModel.theme.mediumDarkColor, Style.text, 4.6)
        Icon { anchors.centerIn: parent; visible: !picture.hasPicture; name: root.viewModel.extensionIcon || "folder"; size: 40 }
        ImageEx { id: picture; anchors.fill: parent; source: root.viewModel.preview; stretch: ImageEx.UniformToFill; radius: width / 2 }
    }
    Label {
        id: caption
        anchors.bottom: parent.bottom
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: root.viewModel.name
        font: Style.caption
        Accessible.ignored: true
    }
}
