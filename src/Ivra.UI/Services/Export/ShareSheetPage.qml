pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Column {
    id: root
    required property ShareSheet viewModel

    spacing: Style.gapS

    Repeater {
        model: root.viewModel.ways

        ListRow {
            required property var modelData
            required property int index
            width: root.width
            overPaper: true
            fill: Style.paperWash
            icon: modelData.icon
            text: modelData.name
            details: modelData.details
            onClicked: root.viewModel.Choose(index)
        }
    }
}
