#include "Ivra.Framework/Core/Async/AsyncLock.h"

#include <algorithm>
#include <list>

#include "Ivra.Framework/Core/Async/TaskSource.h"

namespace Ivra::Framework {

/// One call of `LockAsync`, on any lock: a link in its flow's chain.
struct Internal::LockAcquisition {
  std::shared_ptr<LockAcquisition> Outer;
  TaskSource<> Entered;
  bool HasEnded = false;
};

using Acquisition = std::shared_ptr<Internal::LockAcquisition>;

class AsyncLock::State {
 public:
  static Task<Subscription> EnterAsync(std::shared_ptr<State> self, Acquisition acquisition, std::stop_token token) {
    Subscription hold([self, acquisition] { self->end(acquisition); });
    ThrowIfStopped(token);
    self->_waiting.push_back(acquisition);
    self->admit();
    const std::stop_callback onStop(token, [acquisition] { acquisition->Entered.SetCanceled(); });
    co_await acquisition->Entered.GetTask();
    co_return hold;
  }

  bool IsHeld() const { return !_holders.empty(); }

 private:
  void end(const Acquisition& acquisition) {
    acquisition->HasEnded = true;
    std::erase(_holders, acquisition);
    _waiting.remove(acquisition);
    admit();
  }

  void admit() {
    _waiting.remove_if([this](const Acquisition& waiter) {
      if (!mayEnter(waiter)) return false;
      if (waiter->Entered.SetResult()) _holders.push_back(waiter);
      return true;
    });
  }

  bool mayEnter(const Acquisition& waiter) const {
    if (_holders.empty()) return true;
    for (auto* link = waiter->Outer.get(); link; link = link->Outer.get())
      if (link == _holders.back().get()) return true;
    return false;
  }

  std::vector<Acquisition> _holders;  // Each lies within those before it; the last owns the lock.
  std::list<Acquisition> _waiting;
};

AsyncLock::AsyncLock() : _state(std::make_shared<State>()) {}

// No coroutine itself: the new link belongs to the caller's flow.
Task<Subscription> AsyncLock::LockAsync(std::stop_token token) {
  auto acquisition = std::make_shared<Internal::LockAcquisition>();
  if (Internal::Flow* flow = Internal::Flow::Current()) {
    Acquisition outer = std::exchange(flow->InnermostAcquisition, acquisition);
    while (outer && outer->HasEnded) outer = outer->Outer;
    acquisition->Outer = std::move(outer);
  }
  return State::EnterAsync(_state, std::move(acquisition), std::move(token));
}

bool AsyncLock::IsHeld() const { return _state->IsHeld(); }

}  // namespace Ivra::Framework
