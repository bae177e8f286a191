#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework {

/// A task that is ended from outside: by a dialog's answer, a device, a callback. Copies share the one task, and the
/// first answer counts. If the last copy dies unanswered, the task ends as cancelled: nobody waits for ever.
template <class T = void>
class TaskSource {
  using State = Internal::TaskState<T>;

 public:
  Task<T> GetTask() const { return Task<T>(_answerer->Shared); }
  bool IsDone() const { return _answerer->Shared->IsDone(); }

  /// Each tells whether it was the first answer.
  bool SetResult(typename State::Stored value) const {
    if (IsDone()) return false;
    _answerer->Shared->Value.emplace(std::move(value));
    _answerer->Shared->Finish();
    return true;
  }
  bool SetResult() const
    requires std::is_void_v<T>
  {
    return SetResult({});
  }
  bool SetException(std::exception_ptr failure) const {
    if (IsDone()) return false;
    _answerer->Shared->Finish(std::move(failure));
    return true;
  }
  bool SetCanceled() const { return SetException(std::make_exception_ptr(OperationCanceledException())); }

  /// Ends as `task` ends: at once if that is done.
  void Follow(Task<T> task) const {
    if (!task.IsDone()) return task.WhenDone([source = *this, task] { source.Follow(task); });
    if (auto failure = task.Failure())
      SetException(std::move(failure));
    else if constexpr (std::is_void_v<T>)
      SetResult();
    else
      SetResult(task.Result());
  }

 private:
  struct Answerer {
    std::shared_ptr<State> Shared = std::make_shared<State>();
    /// A thread of Qt's may drop a connection, and with its function the last copy.
    ~Answerer() {
      if (IsHomeThread())
        cancel(*Shared);
      else
        PostHome([state = std::move(Shared)] { cancel(*state); });
    }

   private:
    static void cancel(State& state) {
      if (!state.IsDone()) state.Finish(std::make_exception_ptr(OperationCanceledException()));
    }
  };

  std::shared_ptr<Answerer> _answerer = std::make_shared<Answerer>();
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::TaskSource;
}
