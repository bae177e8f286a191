#pragma once
#include <coroutine>
#include <memory>
#include <utility>

namespace Ivra::Framework::Internal {

struct LockAcquisition;

/// What a coroutine carries across its awaits and hands down to the coroutines that it starts.
class Flow {
 public:
  Flow() {
    if (_current) InnermostAcquisition = _current->InnermostAcquisition;
    Enter();
  }
  Flow(const Flow&) = delete;

  /// The flow of the coroutine that is running; null outside of any.
  static Flow* Current() { return _current; }

  void Enter() { _outer = std::exchange(_current, this); }
  void Leave() { _current = _outer; }

  std::shared_ptr<LockAcquisition> InnermostAcquisition;

 private:
  static inline constinit thread_local Flow* _current = nullptr;
  Flow* _outer = nullptr;
};

template <class Awaitable>
decltype(auto) GetAwaiter(Awaitable&& awaitable) {
  if constexpr (requires { std::forward<Awaitable>(awaitable).operator co_await(); })
    return std::forward<Awaitable>(awaitable).operator co_await();
  else
    return static_cast<Awaitable&>(awaitable);  // A temporary lives until its co_await has ended.
}

/// Wraps any awaiter, so that the flow is current exactly while its coroutine runs.
template <class Awaiter>
struct FlowAwaiter {
  Awaiter Inner;
  Flow& Owner;
  bool HasLeft = false;

  bool await_ready() { return Inner.await_ready(); }

  template <class Promise>
  auto await_suspend(std::coroutine_handle<Promise> coroutine) noexcept {
    HasLeft = true;
    Owner.Leave();
    return Inner.await_suspend(coroutine);
  }

  decltype(auto) await_resume() {
    if (HasLeft) Owner.Enter();
    return Inner.await_resume();
  }
};

}  // namespace Ivra::Framework::Internal
