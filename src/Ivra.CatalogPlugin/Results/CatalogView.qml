pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Common
import Ivra.Framework.UI

// Filters on the left, and what they find on the right. It has one size, and is scaled to the item's: so a pinch lays
// nothing out.
ItemView {
    id: root
    required property CatalogViewModel viewModel
    readonly property CatalogResultsViewModel results: viewModel.results
    readonly property real filterWidth: viewModel.hasFilters ? 315 : 0

    isInitialized: !viewModel.isLoading && results.pendingPictures === 0 && found.isReady
    color: results.look.backgroundColor

    TabFence {
        id: page
        width: root.filterWidth + 585
        height: root.height / scale
        scale: root.width / width
        transformOrigin: Item.TopLeft

        ImageEx {
            x: root.filterWidth
            width: parent.width - x; height: parent.height
            source: root.results.look.background
            stretch: ImageEx.UniformToFill
            radius: root.cornerRadius / page.scale
        }
        FilterPane {
            width: root.filterWidth; height: parent.height
            visible: root.viewModel.hasFilters
            viewModel: root.viewModel
            cornerRadius: root.cornerRadius / page.scale
        }
        ResultsView {
            id: found
            x: root.filterWidth
            width: parent.width - x; height: parent.height
            visible: !root.viewModel.isLoading
            viewModel: root.results
            buttonsWidth: 2 * Style.control / page.scale
            isMenuLeft: root.viewModel.isMenuLeft && !root.viewModel.hasFilters
            cornerRadius: root.cornerRadius / page.scale
        }
        Notice {
            x: root.filterWidth + (585 - width) / 2
            anchors.verticalCenter: parent.verticalCenter
            visible: root.viewModel.isLoading
            icon: "search"
            text: Res.Get("Catalog.Loading")
            Progress { anchors.horizontalCenter: parent.horizontalCenter }
        }
    }
}
