import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

LabelledTextField {
    id: root
    required property FreeTextViewModel viewModel
    required property FormLook colors

    overPaper: !colors.dark
    color: colors.text
    softColor: colors.softText
    fill: colors.field
    edge: colors.edge
    accent: colors.accent
    accessibleName: viewModel.text || viewModel.placeholder
    placeholder: viewModel.placeholder
    multiline: viewModel.multiLine
    minHeight: Style.control + Math.max(0, viewModel.minHeight - 32) // which is that of one line
    text: viewModel.value
    onEdited: text => viewModel.Type(text)
    onAccepted: viewModel.StoreInput()
    onEditingChanged: editing ? viewModel.Enter() : viewModel.Leave()
}
