import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

LabelledTextField {
    id: root
    required property NumericViewModel viewModel
    required property FormLook colors

    overPaper: !colors.dark
    color: colors.text
    softColor: colors.softText
    fill: colors.field
    edge: colors.edge
    accent: colors.accent
    danger: editing ? colors.danger : colors.softText // what is there then counts, and may be handed out
    accessibleName: viewModel.text
    digitsOnly: !viewModel.allowText
    takesMinus: viewModel.mayBeNegative
    text: viewModel.inputText
    error: forgetting.running ? Res.Get("Form.OnlyDigits") : viewModel.mistake
    bottomPadding: error === "" || viewModel.compact ? 0 : -Style.gapM // it lies in the gap below: hardly anything moves under a finger
    onEdited: text => { viewModel.Type(text); forgetting.stop() }
    onRefused: forgetting.restart()
    onAccepted: viewModel.Accept()
    selectsAllOnEntry: true
    onEditingChanged: editing ? viewModel.Enter() : viewModel.Leave()

    readonly property Timer forgetting: Timer { interval: 3000 }
}
