import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A word on a tile's corner: "Sold".
Plate {
    id: root
    required property CatalogItemLinkViewModel product

    x: Style.gapXS; y: Style.gapXS
    visible: product.bannerText !== ""
    width: Math.min(parent.width - 2 * x, caption.implicitWidth + 2 * Style.gapS); height: 22
    radius: 4
    color: Style.legible(product.bannerColor, Style.text, 4.6)
    Label { id: caption; anchors.centerIn: parent; width: Math.min(implicitWidth, parent.width - Style.gapS); text: root.product.bannerText; font: Style.caption }
}
