import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// Whether an answer is checked, or which place it has.
Rectangle {
    id: root
    required property QuizzAnswerViewModel answer
    required property QuizzLook colors
    property bool isRound: false

    width: 32; height: 32
    radius: isRound ? height / 2 : 8
    color: answer.isChecked ? colors.accentText : colors.ground
    border { width: answer.isChecked ? 0 : 2; color: colors.edge }

    Icon { anchors.centerIn: parent; visible: root.answer.isChecked && root.answer.order === 0; name: "check"; color: root.colors.accent }
    Label { objectName: "order"; anchors.centerIn: parent; visible: root.answer.order > 0; text: root.answer.order; font: Style.label; color: root.colors.accent }
}
