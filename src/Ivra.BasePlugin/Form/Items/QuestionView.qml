pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// Answers as buttons that stay down; several wrap.
Flow {
    id: root
    required property QuestionViewModel viewModel
    required property FormLook colors

    spacing: Style.gapS

    Repeater {
        model: root.viewModel.answers
        BoardButton {
            id: answer
            required property AnswerViewModel modelData
            readonly property bool isSelected: modelData.isSelected
            readonly property bool hasImage: !modelData.image.isEmpty
            readonly property color surface: Style.mix(root.colors.background, root.colors.theme.baseColor, 0.2)

            implicitWidth: Math.min(root.width, Math.max(row.implicitWidth + 2 * Style.gapM, Style.touch))
            implicitHeight: Math.max(Style.touch, row.implicitHeight + Style.gapM)
            acceptsPen: true
            overPaper: !root.colors.dark
            fill: isSelected ? root.colors.accent : surface
            accessibleName: modelData.text
            Accessible.role: root.viewModel.multiChoice ? Accessible.CheckBox : Accessible.RadioButton
            Accessible.checkable: true
            Accessible.checked: isSelected
            onClicked: modelData.Toggle()

            Row {
                id: row
                anchors.centerIn: parent
                spacing: Style.gapS
                Icon { anchors.verticalCenter: parent.verticalCenter; visible: answer.isSelected; name: "check"; size: 20; color: caption.color }
                Picture {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: answer.hasImage
                    width: answer.modelData.itemSize; height: width
                    source: answer.modelData.image
                }
                Label {
                    id: caption
                    anchors.verticalCenter: parent.verticalCenter
                    visible: text !== ""
                    width: Math.min(implicitWidth, root.width - 2 * Style.gapM - (answer.hasImage ? answer.modelData.itemSize + Style.gapS : 0) - 20 - Style.gapS)
                    text: answer.modelData.text
                    font: Style.action
                    wrapMode: Text.Wrap
                    color: answer.isSelected ? Style.legible(root.colors.background, answer.fill, 4.6) : Style.legible(root.colors.text, answer.surface, 7)
                }
            }
        }
    }
}
