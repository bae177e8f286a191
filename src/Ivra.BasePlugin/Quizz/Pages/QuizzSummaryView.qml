pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// The answers so far, in two columns where there are many.
Grid {
    id: root
    required property QuizzSummaryPageViewModel viewModel
    required property QuizzLook colors

    readonly property real cell: (width - (columns - 1) * columnSpacing) / columns

    columns: viewModel.answers.length > 3 ? 2 : 1
    columnSpacing: 10
    rowSpacing: 10

    Repeater {
        model: root.viewModel.answers
        Rectangle {
            id: card
            required property var modelData
            width: root.cell
            height: texts.height + 2 * Style.gapS
            radius: Style.radiusControl
            color: root.colors.card

            Column {
                id: texts
                x: Style.gapM; y: Style.gapS
                width: card.width - 2 * x
                Label { width: parent.width; visible: text !== ""; text: card.modelData.question; font: Style.caption; color: root.colors.softText; wrapMode: Text.Wrap; elide: Text.ElideNone }
                Label { width: parent.width; text: card.modelData.answer; font: Style.action; color: root.colors.text; wrapMode: Text.Wrap; elide: Text.ElideNone }
            }
        }
    }
}
