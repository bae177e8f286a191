#pragma once
#include <functional>
#include <optional>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework {

/// One run, many waiters: the factory starts at the first request, and all share its result or its failure.
template <class T>
class AsyncLazy {
 public:
  explicit AsyncLazy(std::function<Task<T>()> factory) : _factory(std::move(factory)) {
    if (!_factory) throw ArgumentException("factory");
  }

  Task<T> GetAsync() {
    if (_task) return *_task;
    const TaskSource<T> source;
    _task = source.GetTask();  // Before the factory runs, which may ask for it.
    source.Follow(InvokeAsync(_factory));
    return source.GetTask();
  }

  bool IsStarted() const { return _task.has_value(); }
  bool IsRunning() const { return _task && !_task->IsDone(); }

  /// The next request runs the factory again. A run under way goes on for those who wait for it.
  void Reset() { _task.reset(); }

 private:
  std::function<Task<T>()> _factory;
  std::optional<Task<T>> _task;
};

/// Something that is set up once. A failure stays until the reset.
class AsyncInitializer {
 public:
  explicit AsyncInitializer(std::function<Task<>()> initializer)
      : _lazy(std::make_shared<AsyncLazy<void>>(std::move(initializer))) {}

  Task<> EnsureInitializedAsync() { return _lazy->GetAsync(); }
  bool IsStarted() const { return _lazy->IsStarted(); }

  /// Waits for a run under way and forgets it; then fails as that run did.
  Task<> ResetAsync() {
    const auto lazy = _lazy;
    if (!lazy->IsStarted()) co_return;
    const Task<> run = lazy->GetAsync();
    co_await FailureOf(run);
    if (lazy->IsStarted() && lazy->GetAsync() == run) lazy->Reset();
    co_await run;
  }

 private:
  std::shared_ptr<AsyncLazy<void>> _lazy;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AsyncInitializer, Framework::AsyncLazy;
}
