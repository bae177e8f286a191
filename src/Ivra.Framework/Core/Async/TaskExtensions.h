#pragma once
#include <chrono>
#include <stop_token>
#include <vector>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Clock.h"

// Ways to wait. A stop source whose token is given to one of them is stopped on the home thread.
namespace Ivra::Framework {

/// Ends after that time on the current clock, or as cancelled when the token stops.
Task<> Delay(Milliseconds delay, std::stop_token token = {});

/// Ends in the event loop's next turn.
Task<> Yield();

/// For long loops on the home thread: `co_await slice.GiveWayAsync()` in each round yields every few milliseconds.
class TimeSlice {
 public:
  Task<> GiveWayAsync();

 private:
  Task<> yieldAsync();

  std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
};

/// Calls `work`, a plain function or one that gives a task, and keeps it until that has ended.
/// Whatever it throws is in the task.
template <class Work, class... Args>
auto InvokeAsync(Work work, Args... args) {
  using Result = std::invoke_result_t<Work&, Args&...>;
  if constexpr (IsTask<Result>)
    return [](Work kept, Args... keptArgs) -> Result { co_return co_await kept(keptArgs...); }(std::move(work),
                                                                                               std::move(args)...);
  else
    return [](Work kept, Args... keptArgs) -> Task<Result> { co_return kept(keptArgs...); }(std::move(work),
                                                                                            std::move(args)...);
}

/// Ends as the task ends, or as cancelled when the token stops first. The task itself goes on either way.
template <class T>
Task<T> WaitAsync(Task<T> task, std::stop_token token) {
  ThrowIfStopped(token);
  if (!task.IsDone() && token.stop_possible()) {
    const TaskSource<> either;
    task.WhenDone([either] { either.SetResult(); });
    const std::stop_callback onStop(token, [either] { either.SetCanceled(); });
    co_await either.GetTask();
  }
  co_return co_await std::move(task);
}

/// Ends as the task ends, or with a `TimeoutException` of that message. The task itself goes on either way.
template <class T>
Task<T> WithTimeout(Task<T> task, Milliseconds limit, QString message) {
  if (!task.IsDone()) {
    const TaskSource<> either;
    task.WhenDone([either] { either.SetResult(); });
    const Subscription alarm = Clock::Current().After(limit, [either] { either.SetResult(); });
    co_await either.GetTask();
    if (!task.IsDone()) throw TimeoutException(message);
  }
  co_return co_await std::move(task);
}

/// Ends when the task has ended in any way, and gives its failure, if any, without throwing it.
/// It also serves where a failure's handler has to await, which a `catch` block may not.
template <class T>
Task<std::exception_ptr> FailureOf(Task<T> task) {
  try {
    co_await std::move(task);
  } catch (...) {
    co_return std::current_exception();
  }
  co_return nullptr;
}

/// Waits for all, also after one has failed; then throws the first failure in the list.
Task<> WhenAll(std::vector<Task<>> tasks);

template <class T>
Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
  for (const auto& task : tasks) co_await FailureOf(task);
  std::vector<T> results;
  results.reserve(tasks.size());
  for (auto& task : tasks) results.push_back(co_await std::move(task));
  co_return results;
}

/// For a thread of its own that needs something from home: starts `work` there and blocks until it has ended, or
/// throws "cancelled" when the token stops. The work's own failure is not thrown.
/// Refused on the home thread, where the wait could never end.
void WaitWithoutException(std::function<Task<>()> work, std::stop_token token);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Delay, Framework::FailureOf, Framework::InvokeAsync, Framework::TimeSlice, Framework::WaitAsync,
    Framework::WhenAll, Framework::WithTimeout, Framework::Yield;
}
