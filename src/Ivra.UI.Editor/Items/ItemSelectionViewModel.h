#pragma once
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// The way to the selected item, and the ways through those that were selected before, as in a browser.
class ItemSelectionViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  /// `name` and `icon` of each, from the universe down to the selected item.
  IVRA_COMPUTED_PROPERTY(QVariantList, BreadCrumb, breadCrumb)
  IVRA_COMMAND(BackCommand, backCommand)
  IVRA_COMMAND(ForwardCommand, forwardCommand)
  IVRA_COMMAND(UpCommand, upCommand)

 public:
  explicit ItemSelectionViewModel(std::shared_ptr<UniverseEditor> universe);

  Q_INVOKABLE void OnBreadCrumbItemClicked(int index);

 private:
  using Element = ItemsSelection::Element;
  using History = std::vector<std::weak_ptr<ItemContainerEditorBase>>;

  void onSelectionSingleChanged();
  void followCurrent();
  Element latest(const History& history) const;
  void go(History& from, History& to);

  std::shared_ptr<UniverseEditor> _universe;
  Element _current;
  History _back;
  History _forward;
  bool _isNavigating = false;
  Subscription _renaming;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
