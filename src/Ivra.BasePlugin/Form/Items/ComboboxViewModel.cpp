#include "Ivra.BasePlugin/Form/Items/ComboboxViewModel.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

/// The texts of that column, each once, in the order of a dictionary.
QStringList ColumnOf(const JsonObject& rows, const QString& column) {
  const MetadataContainer table(JsonObject{{"rows", rows}});
  QStringList texts;
  for (const QString& row : rows.Names())
    if (const QString text = table.GetValue("rows." + row + '.' + column, ""); !text.isEmpty()) texts.append(text);
  texts.removeDuplicates();
  std::ranges::sort(texts, [](const QString& a, const QString& b) { return Framework::CompareForUser(a, b) < 0; });
  return texts;
}

}  // namespace

ComboboxViewModel::ComboboxViewModel(const FormElement& element, FormViewModel& form)
    : InputViewModelBase(element, form) {
  if (!element.Attribute("dataSource").isEmpty() && !element.Attribute("dataKey").isEmpty()) {
    _isLoading = true;
    return;
  }
  QStringList texts;
  for (const FormElement* choice : element.Choices()) {
    texts.append(choice->ChoiceText());
    _values.append(choice->ChoiceValue());
  }
  SetChoices(texts);
}

void ComboboxViewModel::OnInitialized() {
  if (_isLoading) Safe::Forget("Form.LoadChoices", loadAsync());
}

Task<> ComboboxViewModel::loadAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _loading.Restart();
  const auto project = Project();
  const auto table = project ? project->UniverseData().GetData(Model().Attribute("dataSource")) : nullptr;
  const JsonObject rows = table ? table->GetInternalStore() : JsonObject();
  const QStringList texts =
      co_await RunInBackground([rows, column = Model().Attribute("dataKey")] { return ColumnOf(rows, column); });
  if (run.stop_requested()) co_return;
  _isLoading = false;
  _values = texts;
  SetChoices(texts);
  ReadAll();
}

QString ComboboxViewModel::PlaceholderText() const {
  const QString own = Model().Attribute("placeholder");
  return own.isEmpty() ? Res::Get("Form.SelectValue") : own;
}

void ComboboxViewModel::ReadAnswer() {
  const QString answer = Answer<QString>().value_or("");
  SetSelectedIndex(answer.isEmpty() ? -1 : static_cast<int>(_values.indexOf(answer)));
}

void ComboboxViewModel::Select(int index) {
  if (index < 0 || index >= _values.size() || index == SelectedIndex()) return;
  if (!Touch()) return;
  SetSelectedIndex(index);
  StoreAnswer(_values[index], Choices()[index]);
}

}  // namespace Ivra::BasePlugin
