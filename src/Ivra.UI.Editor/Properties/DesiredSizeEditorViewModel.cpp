#include "Ivra.UI.Editor/Properties/DesiredSizeEditorViewModel.h"

#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI::Editor {

DesiredSizeEditorViewModel::DesiredSizeEditorViewModel(std::shared_ptr<ItemEditor> model)
    : SettingViewModel("Editor.Common.DesiredSize"), _model(std::move(model)) {
  SetCurrentIsWidth(_model->DesiredHeight()->IsDefaultValue());
  readUnit();
  _changes = _model->MetadataTextChanged.Subscribe([this] {
    if (current()->Value()) readUnit();
    Refresh();
  });
}

std::shared_ptr<DoubleOrPercentMetadataEditor> DesiredSizeEditorViewModel::current() const {
  return CurrentIsWidth() ? _model->DesiredWidth() : _model->DesiredHeight();
}

void DesiredSizeEditorViewModel::readUnit() {
  const auto value = current()->Value();
  SetCurrentIsPercent(!value || value->IsPercent);
}

void DesiredSizeEditorViewModel::ChooseWidth(bool isWidth) {
  if (!SetCurrentIsWidth(isWidth)) return;
  readUnit();
  Refresh();
}

void DesiredSizeEditorViewModel::ChoosePercent(bool isPercent) {
  if (SetCurrentIsPercent(isPercent)) SetValueAsString({});
}

QString DesiredSizeEditorViewModel::ValueAsString() const {
  const auto value = current()->Value();
  return value ? value->ToString(Res::GetCurrentCulture()).remove('%').trimmed() : QString();
}

void DesiredSizeEditorViewModel::SetValueAsString(const QString& text) {
  const QString number = Framework::WithPlainDigits(text).remove('%').trimmed();
  StartWrite([setting = current(), number, isPercent = CurrentIsPercent()] {
    if (number.isEmpty()) return setting->SetAsync({});
    const auto value = DoubleOrPercent::Parse(isPercent ? number + '%' : number, Res::GetCurrentCulture());
    if (!value) throw ArgumentException(Res::Format("Setting.InvalidValue", number));
    return setting->SetAsync(value);
  });
}

}  // namespace Ivra::UI::Editor
