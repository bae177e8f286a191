import Ivra.CatalogPlugin
import Ivra.Framework.UI

ItemDropDown {
    required property ComboFilterViewModel viewModel

    overPaper: false
    model: viewModel.values
    currentIndex: viewModel.selectedIndices.length > 0 ? viewModel.selectedIndices[0] : -1
    placeholder: viewModel.name
    onChosen: index => { if (index !== currentIndex) viewModel.Toggle(index) }
}
