#pragma once
#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"

namespace Ivra::BasePlugin {

/// One out of a list: that of the element's choices, or one column of a table of the universe's data.
class ComboboxViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  /// The texts to choose from. Those of a table come a moment later.
  IVRA_READONLY_PROPERTY(QStringList, Choices, choices)
  IVRA_READONLY_PROPERTY(int, SelectedIndex, selectedIndex, -1)
  Q_PROPERTY(QString placeholderText READ PlaceholderText CONSTANT)

 public:
  ComboboxViewModel(const FormElement& element, FormViewModel& form);

  QString PlaceholderText() const;
  Q_INVOKABLE void Select(int index);
  void Cleanup() override {
    _loading.Stop();
    InputViewModelBase::Cleanup();
  }

 private:
  void OnInitialized() override;
  void ReadAnswer() override;
  bool IsRegular(const QString& text) const override { return _isLoading || _values.contains(text); }
  Task<> loadAsync();

  QStringList _values;  // What each choice stores.
  LatestRun _loading;
  bool _isLoading = false;
};

}  // namespace Ivra::BasePlugin
