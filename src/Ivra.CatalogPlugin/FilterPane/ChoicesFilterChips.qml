pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A few short values side by side.
Flow {
    id: root
    required property ChoicesFilterViewModel viewModel
    readonly property var chosen: viewModel.selectedIndices

    spacing: Style.gapS

    Repeater {
        model: root.viewModel.values
        BoardButton {
            id: chip
            required property string modelData
            required property int index
            readonly property bool isChosen: root.chosen.includes(index)

            width: Math.min(root.width, Math.max(Style.touch, caption.implicitWidth + 2 * Style.gapM))
            radius: height / 2
            fill: isChosen ? Style.chosen : Style.wash
            accessibleName: modelData
            Accessible.role: Accessible.CheckBox
            Accessible.checked: isChosen
            onClicked: root.viewModel.Toggle(index)
            Label {
                id: caption
                anchors.centerIn: parent
                width: Math.min(implicitWidth, parent.width - Style.gapM)
                text: chip.modelData
                font: Style.action
                color: chip.isChosen ? Style.panelDeep : Style.text
                Accessible.ignored: true
            }
        }
    }
}
