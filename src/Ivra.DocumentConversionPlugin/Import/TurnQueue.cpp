#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"

namespace Ivra::DocumentConversionPlugin {

Task<Subscription> TurnQueue::WaitAsync(Sdk::Urgency urgency) {
  if (std::exchange(_isTaken, true)) co_await _waiting.emplace_back(std::move(urgency)).Turn.GetTask();
  co_return Subscription([this] { passOn(); });
}

void TurnQueue::passOn() {
  const auto urgencyOf = [](const Waiter& waiter) { return waiter.Urgency ? *waiter.Urgency : 0; };
  const auto next = std::ranges::max_element(_waiting, {}, urgencyOf);
  _isTaken = next != _waiting.end();
  if (!_isTaken) return;
  const TaskSource<> turn = next->Turn;
  _waiting.erase(next);
  turn.SetResult();
}

}  // namespace Ivra::DocumentConversionPlugin
