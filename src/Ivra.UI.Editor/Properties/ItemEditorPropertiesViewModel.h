#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.UI.Editor/Properties/DesiredSizeEditorViewModel.h"

namespace Ivra::UI::Editor {

/// What the properties pane shows of an item.
class ItemEditorPropertiesViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The properties pane makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, TypeIcon, typeIcon)
  IVRA_READONLY_PROPERTY(QString, ExtensionTypeName, extensionTypeName)
  IVRA_READONLY_PROPERTY(bool, IsEditable, isEditable)
  /// What its kind adds. Empty where that has nothing.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, ExtensionView, extensionView)
  Q_PROPERTY(Ivra::UI::Editor::DesiredSizeEditorViewModel* desiredSize READ DesiredSize CONSTANT)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Editor/Properties/ItemEditorProperties.qml";
  explicit ItemEditorPropertiesViewModel(const std::shared_ptr<ItemEditor>& model);

  DesiredSizeEditorViewModel* DesiredSize() const { return _desiredSize.get(); }

 private:
  std::shared_ptr<DesiredSizeEditorViewModel> _desiredSize;
  Subscription _changes;
};

}  // namespace Ivra::UI::Editor
