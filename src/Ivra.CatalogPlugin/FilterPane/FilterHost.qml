import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The controls of a filter: RangeFilterView.qml for a RangeFilterViewModel, and so on.
ViewHost {
    id: root
    required property FilterViewModelBase viewModel
    property bool isInGroup: false // of which it should take little room
    readonly property string type: Converters.TypeNameOf(viewModel)
    readonly property var smallViews: ({ ChoicesFilterViewModel: "ChoicesFilterChips.qml", ComboFilterViewModel: "ComboFilterField.qml" })
    signal used // somebody types

    implicitHeight: view ? view.implicitHeight : 0
    initialProperties: ({ viewModel: viewModel })
    address: Qt.resolvedUrl(isInGroup && smallViews[type] || type.replace("ViewModel", "View.qml"))

    Connections {
        target: root.view
        ignoreUnknownSignals: true
        function onUsed() { root.used() }
    }
}
