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
    error: isRefused || forgetting.running ? Res.Get("Form.OnlyDigits") : ""
    onEdited: text => { viewModel.Type(text); forgetting.stop() }
    onRefused: forgetting.restart()
    onAccepted: viewModel.Accept()
    selectsAllOnEntry: true
    onEditingChanged: editing ? viewModel.Enter() : viewModel.Leave()

    readonly property bool isRefused: viewModel.isRefused
    onIsRefusedChanged: forgetting.restart() // the last number is back, and whoever left the field wonders why
    readonly property Timer forgetting: Timer { interval: 3000 }
}
