/*
 * Gives the path to the selected item, and keeps two stacks of earlier selections for going back
 * and forward. Changes of the selection come in through one handler, which records the former item
 * unless `go` caused the change. The stacks hold weak pointers, so they keep no deleted item
 * alive; entries that lead nowhere are passed over in the search and popped when `go` runs.
 */
#include "Ivra.UI.Editor/Items/ItemSelectionViewModel.h"

#include "Ivra.UI.Editor/Items/Icon.h"

namespace Ivra::UI::Editor {

ItemSelectionViewModel::ItemSelectionViewModel(std::shared_ptr<UniverseEditor> universe)
    : _universe(std::move(universe)), _current(_universe->SelectedItems()->Single()) {
  followCurrent();
  _subscriptions += _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") onSelectionSingleChanged();
  });
  // What was deleted may be back.
  _subscriptions += _universe->History()->PropertyChanged.Subscribe([this](auto) { RaiseAllPropertyChanged(); });
}

QVariantList ItemSelectionViewModel::BreadCrumb() const {
  QVariantList way;
  if (const Element selected = _universe->SelectedItems()->Single())
    for (const Element& each : selected->BreadCrumb())
      way << QVariantMap{{"name", each->Name()}, {"icon", ValidIcon(each->TypeIcon())}};
  return way;
}

// The index is a place in the current path, where 0 is the universe.
void ItemSelectionViewModel::OnBreadCrumbItemClicked(int index) {
  const Element selected = _universe->SelectedItems()->Single();
  if (selected) _universe->SetSelectedItem(selected->BreadCrumb().at(index));
}

void ItemSelectionViewModel::onSelectionSingleChanged() {
  const Element previous = std::exchange(_current, _universe->SelectedItems()->Single());
  // If B is selected after A, A goes onto `_back`, and `_forward` is emptied because its items
  // belong to a path that was left. During `go` both stacks are already taken care of.
  if (previous && !_isNavigating) {
    _back.push_back(previous);
    _forward.clear();
  }
  followCurrent();
  RaiseAllPropertyChanged();
}

/// Its new name is read after the history tells of the change.
void ItemSelectionViewModel::followCurrent() {
  // Assigning replaces the subscription to the former item, so only the current one is followed.
  _renaming =
      _current ? _current->PropertyChanged.Subscribe([this](auto) { RaiseAllPropertyChanged(); }) : Subscription();
}

/// What was deleted meanwhile doesn't count.
ItemSelectionViewModel::Element ItemSelectionViewModel::latest(const History& history) const {
  // Searches from the newest entry. It skips items that are gone, the current one and those
  // outside the root, and changes nothing, so `CanExecute` can ask as well.
  for (const auto& each : history | std::views::reverse)
    if (const Element editor = each.lock();
        editor && editor != _current && _universe->RootItem() && editor->IsWithin(*_universe->RootItem()))
      return editor;
  return nullptr;
}

void ItemSelectionViewModel::go(History& from, History& to) {
  // With A, B, C in `from` and C deleted, the target is B: C is popped, then B, the current item
  // goes onto `to`, and A stays.
  const Element target = latest(from);
  while (!from.empty() && from.back().lock() != target) from.pop_back();
  if (!target) return;
  from.pop_back();
  if (_current) to.push_back(_current);
  // The flag has to span the call, because the handler that runs within it would otherwise record
  // the step again and clear `_forward`.
  _isNavigating = true;
  _universe->SetSelectedItem(target);
  _isNavigating = false;
  RaiseAllPropertyChanged();
}

RelayCommand* ItemSelectionViewModel::BackCommand() {
  return GetCheckCommand({}, [this] { go(_back, _forward); },
                         {.CanExecute = [this] { return latest(_back) != nullptr; }});
}

RelayCommand* ItemSelectionViewModel::ForwardCommand() {
  return GetCheckCommand({}, [this] { go(_forward, _back); },
                         {.CanExecute = [this] { return latest(_forward) != nullptr; }});
}

RelayCommand* ItemSelectionViewModel::UpCommand() {
  return GetCheckCommand({}, [this] { _universe->SetSelectedItem(_current->Parent()); },
                         {.CanExecute = [this] { return _current && _current->Parent(); }});
}

}  // namespace Ivra::UI::Editor
