import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemDropDown {
    id: root
    required property ComboboxViewModel viewModel
    required property FormLook colors

    staysInItem: true
    acceptsPen: true
    overPaper: !colors.dark
    color: colors.text
    softColor: colors.softText
    fieldFill: colors.field
    accent: colors.accent
    accessibleName: viewModel.text
    placeholder: viewModel.placeholderText
    model: viewModel.choices
    currentIndex: viewModel.selectedIndex
    onClicked: viewModel.Touch()
    onChosen: index => viewModel.Select(index)
}
