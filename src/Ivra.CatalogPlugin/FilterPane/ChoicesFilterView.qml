pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

ScrollList {
    id: root
    required property ChoicesFilterViewModel viewModel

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
        selected: root.viewModel.selectedIndices.indexOf(index) >= 0
        trailingIcon: selected ? "check" : ""
        Accessible.role: root.viewModel.isMultiple ? Accessible.CheckBox : Accessible.RadioButton
        onClicked: root.viewModel.Toggle(index)
    }
}
