pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// Answers to tap: texts below one another, in columns where there are many, or rows of tiles.
Item {
    id: root
    required property QuizzAnswersPageViewModelBase viewModel
    required property QuizzLook colors
    readonly property int count: viewModel.answers.count

    implicitHeight: viewModel.imageAnswers ? tiles.height : texts.height

    Grid {
        id: texts
        readonly property real cell: (width - (columns - 1) * columnSpacing) / columns
        width: parent.width
        columns: root.count <= 5 ? 1 : root.count <= 14 ? 2 : 3
        rowSpacing: 10; columnSpacing: 10
        move: Transition { NumberAnimation { properties: "x,y"; duration: Style.normal; easing.type: Style.easing } }

        Repeater {
            model: root.viewModel.imageAnswers ? null : root.viewModel.answers
            QuizzTextAnswer {
                required property QuizzAnswerViewModel modelData
                width: texts.cell
                answer: modelData
                colors: root.colors
                isRound: !root.viewModel.allowMultiple
            }
        }
    }
    Item {
        id: tiles
        readonly property int perRow: root.viewModel.rowLength
        readonly property int rows: Math.max(1, Math.ceil(root.count / perRow))
        readonly property real gap: 12
        readonly property real cellWidth: Math.min(380, (width - (perRow - 1) * gap) / perRow)
        readonly property real cellHeight: Math.max(72, (320 - (rows - 1) * gap) / rows)
        width: parent.width
        height: rows * (cellHeight + gap) - gap
        visible: root.viewModel.imageAnswers

        Repeater {
            model: root.viewModel.imageAnswers ? root.viewModel.answers : null
            QuizzImageAnswer {
                required property int index
                required property QuizzAnswerViewModel modelData
                readonly property int row: Math.floor(index / tiles.perRow)
                readonly property int inRow: Math.min(tiles.perRow, root.count - row * tiles.perRow)
                x: (tiles.width - inRow * (tiles.cellWidth + tiles.gap) + tiles.gap) / 2 + (index % tiles.perRow) * (tiles.cellWidth + tiles.gap)
                y: row * (tiles.cellHeight + tiles.gap)
                width: tiles.cellWidth; height: tiles.cellHeight
                answer: modelData
                colors: root.colors
                Behavior on x { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
                Behavior on y { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
            }
        }
    }
}
