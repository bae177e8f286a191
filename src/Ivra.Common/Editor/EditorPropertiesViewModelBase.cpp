#include "Ivra.Common/Editor/EditorPropertiesViewModelBase.h"

namespace Ivra::Common {

void EditorPropertiesViewModelBase::Initialize(const std::shared_ptr<ICoreItemEditor>& editor) {
  OnInitialize(editor);
  _changes = editor->MetadataTextChanged.Subscribe([this] {
    for (const auto& setting : _settings) setting->Refresh();
    RaiseAllPropertyChanged();
  });
}

SettingViewModel* EditorPropertiesViewModelBase::keep(std::shared_ptr<SettingViewModel> setting) {
  return _settings.emplace_back(std::move(setting)).get();
}

}  // namespace Ivra::Common
