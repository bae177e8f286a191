#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"

namespace Ivra::DocumentConversionPlugin {

Task<Subscription> TurnQueue::WaitAsync(Sdk::Urgency urgency) {
  if (std::exchange(_isTaken, true)) co_await _waiting.emplace_back(std::move(urgency)).Turn.GetTask();
  co_return Subscription([this] { passOn(); });
}

bool TurnQueue::IsAwaited() const {
  return std::ranges::any_of(_waiting, [](const Waiter& waiter) { return waiter.Rank() > 0; });
}

void TurnQueue::passOn() {
  const auto next = std::ranges::max_element(_waiting, {}, &Waiter::Rank);
  _isTaken = next != _waiting.end();
  if (!_isTaken) return;
  const TaskSource<> turn = next->Turn;
  _waiting.erase(next);
  turn.SetResult();
}

}  // namespace Ivra::DocumentConversionPlugin
