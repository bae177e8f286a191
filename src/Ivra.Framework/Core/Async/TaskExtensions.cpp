#include "Ivra.Framework/Core/Async/TaskExtensions.h"

#include <condition_variable>
#include <mutex>

namespace Ivra::Framework {

Task<> Delay(Milliseconds delay, std::stop_token token) {
  ThrowIfStopped(token);
  const TaskSource<> source;
  const Subscription alarm = Clock::Current().After(delay, [source] { source.SetResult(); });
  const std::stop_callback onStop(token, [source] { source.SetCanceled(); });
  co_await source.GetTask();
  ThrowIfStopped(token);
}

Task<> Yield() {
  const TaskSource<> source;
  PostHome([source] { source.SetResult(); });
  return source.GetTask();
}

Task<> TimeSlice::GiveWayAsync() {
  return std::chrono::steady_clock::now() - _start < 2ms ? CompletedTask() : yieldAsync();
}

Task<> TimeSlice::yieldAsync() {
  co_await Yield();
  _start = std::chrono::steady_clock::now();
}

Task<> WhenAll(std::vector<Task<>> tasks) {
  for (const auto& task : tasks) co_await FailureOf(task);
  for (const auto& task : tasks) task.Result();
}

void WaitWithoutException(std::function<Task<>()> work, std::stop_token token) {
  if (IsHomeThread()) throw InvalidOperationException("The home thread cannot block on a task: await it.");

  struct Signal {
    std::mutex Guard;
    std::condition_variable_any Changed;
    bool HasEnded = false;
  };
  const auto signal = std::make_shared<Signal>();
  PostHome([signal, work = std::move(work)] {
    FailureOf(InvokeAsync(work)).WhenDone([signal] {
      const std::scoped_lock lock(signal->Guard);
      signal->HasEnded = true;
      signal->Changed.notify_all();
    });
  });
  std::unique_lock lock(signal->Guard);
  if (!signal->Changed.wait(lock, token, [&] { return signal->HasEnded; })) throw OperationCanceledException();
}

}  // namespace Ivra::Framework
