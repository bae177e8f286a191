#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>
#include <map>

#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Board/IActionHost.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

/// The actions of one board item: the shortcuts at its corner, and the nested menus of its ring.
/// Both lists hold `MenuAction`s, and only those that are active and visible.
/// An open ring closes once its item has been idle for five seconds.
class ItemMenuViewModel final : public Ivra::Framework::UI::ViewModelBase, public Sdk::IActionHost {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("An item's view-model has one.")
  /// The first opens the ring.
  IVRA_LIST(shortcutActions)
  IVRA_LIST(currentMenuActions)
  IVRA_READONLY_PROPERTY(bool, IsMenuOpen, isMenuOpen, false)
  IVRA_COMPUTED_PROPERTY(bool, IsInSubMenu, isInSubMenu)
  IVRA_COMMAND(MenuBackCommand, menuBackCommand)

 public:
  explicit ItemMenuViewModel(std::shared_ptr<IWorkspaceItemInstance> instance);

  /// Gathers the actions, once. Until then the menu is empty and does not open.
  void Initialize();
  /// The instance keeps its actions for its next board item; they only lose their host.
  void Cleanup() override;

  const ViewModelList<MenuAction>& ShortcutActions() const { return _shortcutActions; }
  const ViewModelList<MenuAction>& CurrentMenuActions() const { return _currentMenuActions; }

  /// What the action shows on the board grows out of that button.
  Q_INVOKABLE void Invoke(Ivra::Core::MenuAction* action, QQuickItem* button) const;
  /// The entries of a group that shows them in its own slot; none for any other action.
  Q_INVOKABLE QList<QObject*> InPlaceActionsOf(Ivra::Core::MenuAction* group) const;

  std::shared_ptr<IWorkspaceItemInstance> Instance() const override { return _instance; }
  void OpenMenu(const std::shared_ptr<MenuAction>& menu) override;
  void GoBackOrCloseMenu() override;
  Q_INVOKABLE void CloseMenu() override;

 private:
  void createRoot();
  void addPluginActions();
  void refresh();
  void watchIdleness();
  void host(const std::shared_ptr<MenuAction>& action, MenuAction::List& shortcuts);
  void showShortcuts(const MenuAction::List& wanted);

  std::shared_ptr<IWorkspaceItemInstance> _instance;
  std::shared_ptr<MenuAction> _more;
  MenuAction::List _stack;  // The root first.
  ViewModelList<MenuAction> _shortcutActions;
  ViewModelList<MenuAction> _currentMenuActions;
  std::map<std::shared_ptr<MenuAction>, Subscriptions> _hosted;
  Timer _idle;
  Subscriptions _following;
};

}  // namespace Ivra::UI
