#pragma once
#include <exception>
#include <functional>
#include <optional>
#include <variant>
#include <vector>

namespace Ivra::Framework::Internal {

/// What a task's producer and its awaiters share, apart from the result.
class TaskStateBase {
 public:
  TaskStateBase() = default;
  TaskStateBase(const TaskStateBase&) = delete;
  /// Reports a failure that nobody looked at.
  ~TaskStateBase();

  bool IsDone() const { return _isDone; }

  /// Posts the continuations, in the order in which they came.
  void Finish(std::exception_ptr failure = {});
  void WhenDone(std::function<void()> continuation);

  const std::exception_ptr& ObserveFailure() {
    _isObserved = true;
    return _failure;
  }

 private:
  std::vector<std::function<void()>> _continuations;
  std::exception_ptr _failure;
  bool _isDone = false;
  bool _isObserved = false;
};

template <class T>
struct TaskState : TaskStateBase {
  using Stored = std::conditional_t<std::is_void_v<T>, std::monostate, T>;
  /// Written before `Finish`, maybe on the pool; read only after it.
  std::optional<Stored> Value;
};

}  // namespace Ivra::Framework::Internal
