pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

ScrollList {
    id: root
    required property ChoicesFilterViewModel viewModel
    readonly property var chosen: viewModel.selectedIndices

    implicitHeight: Math.min(6.5, count) * Style.touch // half a row tells that there is more
    model: viewModel.values
    delegate: ListRow {
        required property string modelData
        required property int index
        width: root.width
        text: modelData
        acceptsPen: false
        holdsPress: true
        enabled: root.count > 1
        selected: root.chosen.includes(index)
        trailingIcon: selected ? "check" : ""
        Accessible.role: root.viewModel.isMultiple ? Accessible.CheckBox : Accessible.RadioButton
        onClicked: root.viewModel.Toggle(index)
    }
}
