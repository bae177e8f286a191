import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A building in two halves: the upper opens it, and the lower leads to the flats in it that were found.
Item {
    id: root
    required property CatalogItemLinkViewModel viewModel

    DefaultTile {
        id: building
        width: parent.width; height: parent.height - count.height - 2
        viewModel: root.viewModel
        onlyItself: true
    }
    BoardButton {
        id: count
        anchors.bottom: parent.bottom
        width: parent.width; height: 40
        touchMargin: 2
        radius: Style.radiusItem
        fill: Style.legible(root.viewModel.theme.baseColor, Style.text, 4.6)
        accessibleName: root.viewModel.name + ": " + root.viewModel.itemCountText
        onClicked: root.viewModel.Show(count)
        Label {
            anchors { left: parent.left; leftMargin: Style.gapS; right: arrow.left; verticalCenter: parent.verticalCenter }
            text: root.viewModel.itemCountText
            font: Style.caption
            Accessible.ignored: true
        }
        Icon {
            id: arrow
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            name: "chevron_right"
        }
    }
}
