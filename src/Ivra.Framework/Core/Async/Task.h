#pragma once
#include <QRunnable>
#include <QThreadPool>
#include <atomic>
#include <coroutine>
#include <memory>

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Async/Internal/Flow.h"
#include "Ivra.Framework/Core/Async/Internal/TaskState.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Framework {

/// The one asynchronous type. A task starts at once, keeps its result or failure, and may be copied and awaited by
/// any number of callers, all on the home thread. An awaiter resumes from the event loop, never inside the call that
/// finished the task.
///
/// A coroutine owns what it uses: it takes its arguments by value, and a member first takes `SharedFrom(this)`.
/// A capturing lambda may be a coroutine only where its runner keeps it to the end, as all runners here do.
template <class T = void>
class [[nodiscard]] Task {
  using State = Internal::TaskState<T>;

 public:
  using ResultType = T;
  class promise_type;

  explicit Task(std::shared_ptr<State> state) : _state(std::move(state)) {}

  bool IsDone() const { return _state->IsDone(); }

  /// Null unless it has failed or was cancelled. Asking counts as having looked at the failure.
  std::exception_ptr Failure() const { return IsDone() ? _state->ObserveFailure() : nullptr; }

  /// The result of a task that is done, or its failure thrown. Never waits.
  T Result() const { return resultOf(_state, false); }

  /// Posts `action` when the task has ended in any way.
  void WhenDone(std::function<void()> action) const { _state->WhenDone(std::move(action)); }

  bool operator==(const Task&) const = default;

  struct Awaiter {
    std::shared_ptr<State> Awaited;
    bool await_ready() const { return Awaited->IsDone(); }
    void await_suspend(std::coroutine_handle<> coroutine) const { Awaited->WhenDone(coroutine); }
    T await_resume() const { return resultOf(Awaited, Awaited.use_count() == 1); }
  };
  Awaiter operator co_await() const& { return {_state}; }
  Awaiter operator co_await() && { return {std::move(_state)}; }

 private:
  /// A result that cannot be copied goes to the first who asks.
  static T resultOf(const std::shared_ptr<State>& state, bool isLastReader) {
    if (!state->IsDone()) throw InvalidOperationException("The task has not ended yet.");
    if (const auto& failure = state->ObserveFailure()) std::rethrow_exception(failure);
    if constexpr (!std::is_void_v<T>) {
      if constexpr (std::is_copy_constructible_v<T>)
        if (!isLastReader) return *state->Value;
      return std::move(*state->Value);
    }
  }

  std::shared_ptr<State> _state;
};

namespace Internal {

template <class T>
struct Returning {
  std::shared_ptr<TaskState<T>> State = std::make_shared<TaskState<T>>();
  void return_value(T value) { State->Value.emplace(std::move(value)); }
};

template <>
struct Returning<void> {
  std::shared_ptr<TaskState<void>> State = std::make_shared<TaskState<void>>();
  void return_void() {}
};

}  // namespace Internal

template <class T>
class Task<T>::promise_type : public Internal::Returning<T> {
 public:
  promise_type() { Q_ASSERT_X(IsHomeThread(), "Task", "Coroutines live on the home thread."); }

  Task get_return_object() { return Task(this->State); }
  std::suspend_never initial_suspend() noexcept { return {}; }
  void unhandled_exception() { _failure = std::current_exception(); }

  std::suspend_never final_suspend() noexcept {
    _flow.Leave();
    this->State->Finish(std::move(_failure));
    return {};
  }

  template <class Awaitable>
  auto await_transform(Awaitable&& awaitable) {
    using Inner = decltype(Internal::GetAwaiter(std::forward<Awaitable>(awaitable)));
    return Internal::FlowAwaiter<Inner>{Internal::GetAwaiter(std::forward<Awaitable>(awaitable)), _flow};
  }

 private:
  Internal::Flow _flow;
  std::exception_ptr _failure;
};

template <class T>
constexpr bool IsTask = false;
template <class T>
constexpr bool IsTask<Task<T>> = true;

Task<> CompletedTask();

template <class T>
Task<T> TaskFromResult(T value) {
  co_return std::move(value);
}

template <class T = void>
Task<T> FailedTask(std::exception_ptr failure) {
  auto state = std::make_shared<Internal::TaskState<T>>();
  state->Finish(std::move(failure));
  return Task<T>(std::move(state));
}

namespace Internal {

inline std::atomic_int JobCount = 0;

struct CountedJob : QRunnable {
  CountedJob() { ++JobCount; }
  ~CountedJob() override { --JobCount; }
};

}  // namespace Internal

/// Whether something runs in the background, or waits for its thread.
inline bool HasJobs() { return Internal::JobCount > 0; }

/// Gives a job to a thread, which runs it once and deletes it.
using JobStarter = std::function<void(QRunnable*)>;

/// Runs a plain function of values on the pool and brings its result or failure home.
/// It captures no model and no reference: take a snapshot here, and work on that there.
/// The pool has few threads: what may wait for ever needs one from elsewhere, which `start` finds.
template <class Work>
auto RunInBackground(Work work, const JobStarter& start = {}) -> Task<std::invoke_result_t<Work&>> {
  using Result = std::invoke_result_t<Work&>;
  using State = Internal::TaskState<Result>;
  static_assert(!IsTask<Result>, "Coroutines stay at home: give the pool a plain function.");

  class Job final : public Internal::CountedJob {
   public:
    Job(Work function, std::shared_ptr<State> shared) : _work(std::move(function)), _state(std::move(shared)) {}

    void run() override {
      std::exception_ptr failure;
      try {
        if constexpr (std::is_void_v<Result>)
          (*_work)();
        else
          _state->Value.emplace((*_work)());
      } catch (...) {
        failure = std::current_exception();
      }
      _work.reset();  // What it captured is let go before anyone goes on.
      PostHome([state = std::move(_state), failure = std::move(failure)] { state->Finish(failure); });
    }

   private:
    std::optional<Work> _work;
    std::shared_ptr<State> _state;
  };

  auto state = std::make_shared<State>();
  auto* const job = new Job(std::move(work), state);
  start ? start(job) : QThreadPool::globalInstance()->start(job);
  return Task<Result>(std::move(state));
}

/// Who hears of a task that failed and died without anyone looking. Without a handler, that is logged.
void SetUnobservedFailureHandler(std::function<void(std::exception_ptr)> handler);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CompletedTask, Framework::FailedTask, Framework::RunInBackground, Framework::Task,
    Framework::TaskFromResult;
}
