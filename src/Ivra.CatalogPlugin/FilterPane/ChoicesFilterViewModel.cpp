#include "Ivra.CatalogPlugin/FilterPane/ChoicesFilterViewModel.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {

ChoicesFilterViewModel::ChoicesFilterViewModel(std::shared_ptr<SetFilter> filter, Applied apply)
    : FilterViewModelBase(std::move(filter), std::move(apply)) {
  ChoicesFilterViewModel::Refresh();
}

QStringList ChoicesFilterViewModel::ListValues() const {
  QStringList texts;
  for (const auto& choice : Choices().AvailableValues()) texts.append(choice.Text);
  return texts;
}

void ChoicesFilterViewModel::Refresh() {
  SetValues(ListValues());
  QList<int> selected;
  const auto& choices = Choices().AvailableValues();
  for (qsizetype i = 0; i < choices.size(); ++i)
    if (Choices().IsSelected(choices[i].Value)) selected.append(static_cast<int>(i));
  SetSelectedIndices(selected);
  FilterViewModelBase::Refresh();
}

void ChoicesFilterViewModel::Toggle(int index) {
  const auto& choices = Choices().AvailableValues();
  if (index < 0 || index >= choices.size()) {  // "All"
    Choices().Clear();
  } else if (const TypedValue value = choices[index].Value; !Choices().Select(value)) {
    Choices().Deselect(value);
    ClassLogger().UIAction("ChoicesFilter.Remove");
  } else {
    ClassLogger().UIAction("ChoicesFilter.Add");
  }
  ApplyFilter();
}

/// The only value is chosen as it is, and all of them are no choice.
QStringList ChoicesFilterViewModel::Details() const {
  const auto& choices = Choices().AvailableValues();
  if (choices.size() == 1) return {choices.first().Text};
  if (SelectedIndices().size() == choices.size()) return {};
  QStringList texts;
  for (const int index : SelectedIndices()) texts.append(choices[index].Text);
  return texts;
}

ComboFilterViewModel::ComboFilterViewModel(std::shared_ptr<SetFilter> filter, Applied apply)
    : ChoicesFilterViewModel(std::move(filter), std::move(apply)) {
  Refresh();
}

QStringList ComboFilterViewModel::ListValues() const {
  QStringList texts = ChoicesFilterViewModel::ListValues();
  if (texts.size() > 1) texts.append(Res::Get("Catalog.ChoiceFilter.All"));
  return texts;
}

}  // namespace Ivra::CatalogPlugin
