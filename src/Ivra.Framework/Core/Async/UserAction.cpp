#include "Ivra.Framework/Core/Async/UserAction.h"

#include <vector>

namespace Ivra::Framework {
namespace {

std::vector<std::shared_ptr<UserAction>>& underWay() {
  static std::vector<std::shared_ptr<UserAction>> actions;
  return actions;
}

}  // namespace

Subscription UserAction::Begin(std::stop_token canceled) {
  const auto action = std::make_shared<UserAction>();
  action->Canceled = std::move(canceled);
  underWay().push_back(action);
  return Subscription([action] { std::erase(underWay(), action); });
}

std::shared_ptr<UserAction> UserAction::Current() { return underWay().empty() ? nullptr : underWay().back(); }

bool UserAction::MayWait(Milliseconds time, Milliseconds patience) {
  if (Canceled.stop_requested() || time > patience) return false;
  HasWaited(time, patience);
  return true;
}

}  // namespace Ivra::Framework
