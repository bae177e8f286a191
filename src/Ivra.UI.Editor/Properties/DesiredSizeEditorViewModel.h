#pragma once
#include "Ivra.Framework/UI/ViewModels/SettingViewModel.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

/// The size in which an item comes onto the board: its width or its height, in units or in percent of the board. The
/// text is the number alone, because its unit is chosen beside it.
class DesiredSizeEditorViewModel final : public Ivra::Framework::UI::SettingViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The properties pane makes it.")
  IVRA_READONLY_PROPERTY(bool, CurrentIsWidth, currentIsWidth, true)
  IVRA_READONLY_PROPERTY(bool, CurrentIsPercent, currentIsPercent, true)

 public:
  explicit DesiredSizeEditorViewModel(std::shared_ptr<ItemEditor> model);

  /// Shows the other dimension's size.
  Q_INVOKABLE void ChooseWidth(bool isWidth);
  /// Clears the current dimension's size.
  Q_INVOKABLE void ChoosePercent(bool isPercent);

  QString ValueAsString() const override;
  void SetValueAsString(const QString& text) override;

 private:
  QVariant variant() const override { return ValueAsString(); }
  void setVariant(const QVariant& value) override { SetValueAsString(value.toString()); }

  std::shared_ptr<DoubleOrPercentMetadataEditor> current() const;
  void readUnit();

  std::shared_ptr<ItemEditor> _model;
  Subscription _changes;
};

}  // namespace Ivra::UI::Editor
