#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"

namespace Ivra::Framework {

/// Work that many may ask for, and that never overlaps with itself: a request during a run joins that run.
template <class T = void>
class SingleTaskRunner {
 public:
  explicit SingleTaskRunner(std::function<Task<T>()> work) : _run(std::move(work)) {}

  Task<T> RunAsync() {
    if (!IsRunning()) {
      rememberSuccess();
      _run.Reset();
    }
    return _run.GetAsync();
  }

  /// The run under way; else the last successful result, or the default value. Never starts a run.
  Task<T> WaitAsync() {
    if (IsRunning()) return _run.GetAsync();
    rememberSuccess();
    return _lastSuccess ? *_lastSuccess : InvokeAsync([] { return T(); });
  }

  bool HasNeverRun() const { return !_run.IsStarted(); }
  bool IsRunning() const { return _run.IsRunning(); }

 private:
  void rememberSuccess() {
    if (_run.IsStarted() && !_run.GetAsync().Failure()) _lastSuccess = _run.GetAsync();
  }

  AsyncLazy<T> _run;
  std::optional<Task<T>> _lastSuccess;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::SingleTaskRunner;
}
