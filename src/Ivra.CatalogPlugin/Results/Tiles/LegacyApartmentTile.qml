import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A flat in the colours of its theme, without a picture.
BoardButton {
    id: root
    required property CatalogItemLinkViewModel viewModel

    radius: Style.radiusItem
    fill: Style.legible(viewModel.theme.darkColor, Style.text, 4.6)
    accessibleName: viewModel.name
    onClicked: viewModel.Show(root)

    Column {
        anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter; margins: Style.gapS }
        Label { width: parent.width; text: root.viewModel.name; font: Style.action; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; maximumLineCount: 2; Accessible.ignored: true }
        Label { width: parent.width; text: root.viewModel.subname; visible: text !== ""; font: Style.caption; horizontalAlignment: Text.AlignHCenter }
        Label { width: parent.width; text: root.viewModel.subtitle2; visible: text !== ""; font: Style.caption; horizontalAlignment: Text.AlignHCenter }
    }
    ResultBanner { product: root.viewModel }
}
