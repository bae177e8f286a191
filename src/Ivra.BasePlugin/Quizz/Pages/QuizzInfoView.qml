pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

Grid {
    id: root
    required property QuizzInfoPageViewModel viewModel
    required property QuizzLook colors
    readonly property real cell: Math.min(520, (width - (columns - 1) * columnSpacing) / columns)

    columns: viewModel.infos.count <= 4 ? 1 : viewModel.infos.count <= 10 ? 2 : 3
    columnSpacing: Style.gapXL
    rowSpacing: Style.gapM
    leftPadding: (width - columns * cell - (columns - 1) * columnSpacing) / 2

    Repeater {
        model: root.viewModel.infos
        LabelledTextField {
            required property QuizzInfoViewModel modelData
            width: root.cell
            overPaper: !root.colors.dark
            color: root.colors.text; softColor: root.colors.softText; fill: root.colors.card; edge: root.colors.edge; accent: root.colors.accent
            header: modelData.label
            text: modelData.value
            onEdited: text => modelData.Type(text)
        }
    }
}
