#include "Ivra.BasePlugin/Form/OpenForms.h"

#include <QScopedValueRollback>

#include "Ivra.BasePlugin/Form/FormViewModel.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"OpenForms"};

/// Definitions that need more run in a circle.
constexpr int MostRounds = 1000;

bool IsAllowed(const FormItemViewModelBase& item) {
  return std::ranges::all_of(item.ShownBy, [&](const auto* rule) { return item.Form().Allows(*rule); });
}

/// Whether the item has its answer at that key, or a rule asks for it.
bool Reads(const FormItemViewModelBase& item, const QString& key) {
  return IsConcerned(item.Model().ValueKey(), key) ||
         std::ranges::any_of(item.ShownBy, [&](const auto* rule) { return rule->DependsOn(key); });
}

}  // namespace

void OpenForms::Add(const FormViewModel& form, const Items& items) {
  _items.insert(_items.end(), items.begin(), items.end());
  if (const auto project = form.Project())  // Anew: the items hear of a change first.
    _listening = project->Data().ValueChanged.Subscribe([this](const QString& key) {
      const auto reads = [&](const auto& item) { return Reads(*item, key); };
      if (std::ranges::any_of(_items, reads)) follow(/*isNextPerson=*/!ProjectValue::IsAnswering());
    });
  follow(/*isNextPerson=*/false);
}

void OpenForms::Remove(const FormViewModel& form) {
  std::erase_if(_items, [&](const auto& item) { return &item->Form() == &form; });
}

/// Round by round: what comes or goes changes answers, and with them what other rules say. A page or the CRM may have
/// brought the next person, who must read nothing that the last one has hidden.
void OpenForms::follow(bool isNextPerson) {
  if (_isFollowing) return;
  const QScopedValueRollback following(_isFollowing, true);
  for (int round = 0; round < MostRounds; ++round) {
    Items hidden, shown;
    for (const auto& item : _items)
      if (const bool isVisible = IsAllowed(*item); isVisible != item->IsVisible())
        (isVisible ? shown : hidden).push_back(item);
    for (const auto& item : hidden) item->StoreInput();
    for (const auto& item : hidden) item->SetVisible(false);
    for (const auto& item : hidden) item->OnHidden();
    if (isNextPerson)
      for (const auto& item : _items) item->ForgetHidden();
    if (hidden.empty() && shown.empty()) return;
    for (const auto& item : shown) item->SetVisible(true);  // Only now: they take over no answer from those.
    for (const auto& item : shown) item->OnShown();
    for (const Items& changed : {hidden, shown})
      for (const auto& item : changed) item->Form().ListItems();
  }
  logger.Warn("The rules of the open forms run in a circle.");
}

bool OpenForms::AskFor(const QString& key) const {
  return !key.isEmpty() && std::ranges::any_of(_items, [&](const auto& item) {
    return item->IsVisible() && item->Model().ValueKey().compare(key, Qt::CaseInsensitive) == 0;
  });
}

}  // namespace Ivra::BasePlugin
