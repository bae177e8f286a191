import Ivra.CatalogPlugin

// A card for a flat: its plan, and one or two lines about it.
ResultCard {
    id: root
    lines: [viewModel.subname, viewModel.subtitle2]
    ResultBanner { product: root.viewModel }
}
