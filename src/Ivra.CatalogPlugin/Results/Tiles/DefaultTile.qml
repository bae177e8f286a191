import QtQuick
import Ivra.CatalogPlugin
import Ivra.Common

// The picture, with the texts over its lower end.
ItemLink {
    id: root
    readonly property CatalogItemLinkViewModel product: viewModel as CatalogItemLinkViewModel
    property bool onlyItself: false // a touch opens the product's own item, and never leads below it

    acceptsPen: false
    holdsPress: true
    onClicked: onlyItself ? product.ShowParent(root) : product.Show(root)
    ResultBanner { product: root.product }
}
