import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

BoardButton {
    id: root
    required property QuizzAnswerViewModel answer
    required property QuizzLook colors
    property bool isRound: false // only one answer can be checked
    readonly property color foreground: answer.isChecked ? colors.accentText : colors.text

    implicitHeight: Math.max(Style.control, caption.implicitHeight + Style.gapL)
    acceptsPen: true
    overPaper: !colors.dark
    fill: answer.isChecked ? colors.accent : colors.card
    accessibleName: answer.name
    Accessible.role: isRound ? Accessible.RadioButton : Accessible.CheckBox
    Accessible.checkable: true
    Accessible.checked: answer.isChecked
    onClicked: answer.Check()

    QuizzCheckMark { id: mark; x: Style.gapM; anchors.verticalCenter: parent.verticalCenter; answer: root.answer; colors: root.colors; isRound: root.isRound }
    Label {
        id: caption
        anchors { left: mark.right; leftMargin: Style.gapM; right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        text: root.answer.name
        color: root.foreground
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
}
