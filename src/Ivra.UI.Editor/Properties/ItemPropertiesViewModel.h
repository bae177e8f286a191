#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// The properties of whatever is selected.
class ItemPropertiesViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  /// Empty unless one item is selected.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Selected, selected)

 public:
  explicit ItemPropertiesViewModel(std::shared_ptr<UniverseEditor> universe);

 private:
  void onSelected();

  std::shared_ptr<UniverseEditor> _universe;
  Subscription _selection;
};

}  // namespace Ivra::UI::Editor
