#pragma once
#include "Ivra.Framework/UI/ViewModels/MetadataEditorViewModel.h"
#include "Ivra.Sdk/Editor/IItemEditorCustomView.h"
#include "Ivra.Sdk/Editor/MetadataEditors.h"

namespace Ivra::Common {

/// The base of the view-model behind a kind's own part of the editor's properties pane: its settings follow the item's
/// metadata, whoever writes that. Their view is an `EditorSection`, with a `SettingSwitch`, `SettingChoice` or
/// `SettingText` for each.
class EditorPropertiesViewModelBase : public Ivra::Framework::UI::ViewModelBase,
                                      public Sdk::IItemEditorPropertiesCustomView {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  void Initialize(const std::shared_ptr<ICoreItemEditor>& editor) final;

 protected:
  /// Makes the settings, once.
  virtual void OnInitialize(const std::shared_ptr<ICoreItemEditor>& editor) = 0;

  /// `model` comes from `CreateMetadataEditor`, or offers the same. The setting's texts are those of "NAMESPACE.Header"
  /// and the like.
  template <class Model>
  SettingViewModel* Add(std::shared_ptr<Model> model, const QString& resNamespace) {
    using Value = decltype(model->Value());
    if constexpr (requires { model->PossibleValues(); })
      return keep(MakeShared<EnumMetadataEditorViewModel<Value>>(std::move(model), resNamespace));
    else
      return keep(MakeShared<MetadataEditorViewModel<Value>>(std::move(model), resNamespace));
  }

 private:
  SettingViewModel* keep(std::shared_ptr<SettingViewModel> setting);

  std::vector<std::shared_ptr<SettingViewModel>> _settings;
  Subscription _changes;
};

}  // namespace Ivra::Common

namespace Ivra {
using Common::EditorPropertiesViewModelBase;
}
