#pragma once
#include <memory>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

/// Keeps other flows out of a stretch of code that spans awaits: `const auto hold = co_await _lock.LockAsync();`
///
/// The holder may take it again, and so may the coroutines that the holder starts, one at a time. So work that must
/// wait for the holder is not started from within the hold. Waiters enter in the order in which they came.
class AsyncLock {
 public:
  AsyncLock();
  AsyncLock(const AsyncLock&) = delete;

  /// The lock is held until the subscription ends. Await the task at once, and once.
  Task<Subscription> LockAsync(std::stop_token token = {});

  bool IsHeld() const;

 private:
  class State;
  std::shared_ptr<State> _state;  // Shared with the holds, which may outlive the lock.
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AsyncLock;
}
