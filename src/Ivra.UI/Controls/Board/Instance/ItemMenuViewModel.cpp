#include "Ivra.UI/Controls/Board/Instance/ItemMenuViewModel.h"

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Controls/Board/Instance/IBoardServices.h"
#include "Ivra.UI/Controls/Board/Instance/InkActions.h"

namespace Ivra::UI {
namespace {

constexpr auto moreIcon = Glyphs::More;
constexpr Milliseconds idleTime = 5s;

bool isOffered(const MenuAction& action) { return action.IsVisible() && action.IsActive(); }

MenuAction::List entriesOf(const MenuAction& menu) {
  MenuAction::List entries = menu.Children;
  std::erase_if(entries,
                [](const auto& entry) { return entry->Location() == ActionLocation::Shortcut || !isOffered(*entry); });
  return entries;
}

}  // namespace

ItemMenuViewModel::ItemMenuViewModel(std::shared_ptr<IWorkspaceItemInstance> instance)
    : _instance(std::move(instance)) {}

bool ItemMenuViewModel::IsInSubMenu() const { return _stack.size() > 1; }

RelayCommand* ItemMenuViewModel::MenuBackCommand() {
  return GetCheckCommand({}, [this] { GoBackOrCloseMenu(); });
}

void ItemMenuViewModel::Initialize() {
  if (!_stack.empty()) return;
  createRoot();
  EnsureInkAction(*_instance);
  Resolve<IBoardServices>()->EnsureDefaultActions(*_instance, *_more);
  Safe::Run([this] { addPluginActions(); });
  _following += _instance->InteractionStateChanged.Subscribe([this] { watchIdleness(); });
  _following += _instance->MenuActions().CollectionChanged.Subscribe([this](const auto&) { refresh(); });
  refresh();
}

void ItemMenuViewModel::Cleanup() {
  if (_stack.empty()) return;
  CloseMenu();
  _following.Clear();
  for (auto& [action, hosting] : _hosted) hosting.Clear();  // The actions stay: their buttons are deleted later.
  _shortcutActions.Clear();
  _currentMenuActions.Clear();
  const std::shared_ptr<MenuAction> root = std::exchange(_stack, {}).front();
  root->Children = {_more};
  root->Cleanup();
}

void ItemMenuViewModel::createRoot() {
  _more = MakeShared<MenuAction>();
  _more->SetIcon(moreIcon);
  _more->SetLabel(Res::Get("Menu.More.Label"));
  _more->IsActiveOverride = [this] { return !entriesOf(*_more).empty(); };

  MenuAction& root = *_stack.emplace_back(MakeShared<MenuAction>());
  root.SetIcon(moreIcon);
  root.SetLabel(Res::Get("Menu.Label"));
  root.DefaultLocation = ActionLocation::Shortcut;
  root.IsActiveOverride = [this, &root] { return !_instance->Item()->NoChromeButtons && !entriesOf(root).empty(); };
}

void ItemMenuViewModel::addPluginActions() {
  for (const auto& action : Resolve<IBoardServices>()->GetActions(_instance)) {
    const auto isSame = [&](const auto& other) { return other->Key() == action->Key(); };
    if (std::ranges::none_of(_instance->MenuActions(), isSame)) _instance->AddAction(action);
  }
}

void ItemMenuViewModel::Invoke(MenuAction* action, QQuickItem* button) const {
  // Somebody else may have closed the item in the same instant.
  if (action->Instance()) action->Invoke(Common::ItemViewModelBase::ShowSourceOf(button));
}

QList<QObject*> ItemMenuViewModel::InPlaceActionsOf(MenuAction* group) const {
  QList<QObject*> entries;
  if (group && group->Location() == ActionLocation::InPlace)
    for (const auto& entry : entriesOf(*group)) entries << entry.get();
  return entries;
}

void ItemMenuViewModel::watchIdleness() {
  if (IsMenuOpen() && _instance->InteractionState().Name == "IdleState")
    _idle.Start(idleTime, [this] { CloseMenu(); });
  else
    _idle.Stop();
}

void ItemMenuViewModel::OpenMenu(const std::shared_ptr<MenuAction>& menu) {
  if (_stack.empty()) return;
  if (menu == _stack.front())
    _stack.resize(1);
  else if (menu != _stack.back())
    _stack.push_back(menu);
  refresh();
  SetIsMenuOpen(true);
  watchIdleness();
}

void ItemMenuViewModel::GoBackOrCloseMenu() {
  if (!IsInSubMenu()) return CloseMenu();
  _stack.pop_back();
  refresh();
}

void ItemMenuViewModel::CloseMenu() {
  SetIsMenuOpen(false);
  _idle.Stop();
  if (!IsInSubMenu()) return;
  _stack.resize(1);
  refresh();
}

void ItemMenuViewModel::refresh() {
  const std::shared_ptr<MenuAction> root = _stack.front();
  root->Children = _instance->MenuActions().Snapshot();
  root->Children.push_back(_more);

  MenuAction::List shortcuts;
  for (const auto& menu : _stack) host(menu, shortcuts);
  showShortcuts(shortcuts);

  const MenuAction::List entries = entriesOf(*_stack.back());
  if (entries != _currentMenuActions.Snapshot()) _currentMenuActions.Reset(entries);
  RaisePropertyChanged(&ItemMenuViewModel::isInSubMenuChanged);
}

/// Children come first: whether a menu is offered may depend on them, and they need their host to answer.
void ItemMenuViewModel::host(const std::shared_ptr<MenuAction>& action, MenuAction::List& shortcuts) {
  if (!_hosted.contains(action)) {
    _hosted[action] += action->Initialize(*this);
    _hosted[action] += action->RegisterPropertyChanged(&MenuAction::isVisibleChanged, [this] { refresh(); });
  }
  for (const auto& child : action->Children) host(child, shortcuts);
  if (action->Location() == ActionLocation::Shortcut && isOffered(*action)) shortcuts.push_back(action);
}

/// Those that stay keep their places, so that no button moves under a finger; new ones come last.
void ItemMenuViewModel::showShortcuts(const MenuAction::List& wanted) {
  for (const auto& shown : _shortcutActions.Snapshot())
    if (std::ranges::find(wanted, shown) == wanted.end()) _shortcutActions.Remove(shown.get());
  for (const auto& action : wanted)
    if (_shortcutActions.IndexOf(action.get()) < 0)
      _shortcutActions.Insert(action == _stack.front() ? 0 : _shortcutActions.Count(), action);
}

}  // namespace Ivra::UI
