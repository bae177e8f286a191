import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The controls of a filter: RangeFilterView.qml for a RangeFilterViewModel, and so on.
ViewHost {
    id: root
    required property FilterViewModelBase viewModel
    signal used // somebody types

    implicitHeight: view ? view.implicitHeight : 0
    initialProperties: ({ viewModel: viewModel })
    address: Qt.resolvedUrl(Converters.TypeNameOf(viewModel).replace("ViewModel", "View.qml"))

    Connections {
        target: root.view
        ignoreUnknownSignals: true
        function onUsed() { root.used() }
    }
}
