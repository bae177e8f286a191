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
    danger: colors.danger
    accessibleName: viewModel.text
    digitsOnly: !viewModel.allowText
    text: viewModel.inputText
    onEdited: text => { error = ""; viewModel.Type(text) }
    onRefused: { error = Res.Get("Form.OnlyDigits"); forgetting.restart() }
    onAccepted: viewModel.Accept()
    selectsAllOnEntry: true
    onEditingChanged: editing ? viewModel.Enter() : viewModel.Leave()

    readonly property Timer forgetting: Timer { interval: 3000; onTriggered: root.error = "" }
}
