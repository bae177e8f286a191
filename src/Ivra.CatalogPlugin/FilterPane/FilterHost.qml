import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The controls of a filter: RangeFilterView.qml for a RangeFilterViewModel, and so on.
ViewHost {
    id: root
    required property FilterViewModelBase viewModel
    property bool isInGroup: false // of which it should take little room
    readonly property bool hasKeyboard: holds(Window.activeFocusItem)
    readonly property string type: Converters.TypeNameOf(viewModel)
    readonly property var smallViews: ({ ChoicesFilterViewModel: "ChoicesFilterChips.qml", ComboFilterViewModel: "ComboFilterField.qml" })
    readonly property var controls: view
    signal used // somebody types, or moves a finger
    signal finished // with Return

    function holds(item: Item): bool {
        let each = item
        while (each && each !== root) each = each.parent
        return each === root
    }

    implicitHeight: view ? view.implicitHeight : 0
    initialProperties: ({ viewModel: viewModel })
    address: Qt.resolvedUrl(isInGroup && smallViews[type] || type.replace("ViewModel", "View.qml"))
    onControlsChanged: if (!isInGroup && controls?.takeFocus) controls.takeFocus()

    Connections {
        target: root.view
        ignoreUnknownSignals: true
        function onUsed() { root.used() }
        function onFinished() { root.finished() }
    }
    UseWatch { onUsed: root.used() }
}
