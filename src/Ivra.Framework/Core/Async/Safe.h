#pragma once
#include <QString>
#include <functional>
#include <source_location>
#include <variant>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework {

/// What a guarded run is called in the log: a given text, or the name of the function that starts it.
class RunContext {
 public:
  RunContext(QString name) : _name(std::move(name)) {}
  RunContext(const char* name) : _name(QString(name)) {}
  RunContext(std::source_location caller) : _name(caller) {}

  QString ToString() const;

 private:
  std::variant<QString, std::source_location> _name;
};

/// What a guarded run's exception handler is told.
struct SafeCheckExceptionArgs {
  std::exception_ptr Exception;
  QString Context;

  /// Shows the application's error dialog for the failure.
  Task<> ShowMessageAsync() const;
};

namespace Internal {

/// The part of a guarded run that does not depend on its result.
struct Guard {
  RunContext Context;
  std::function<Task<>(SafeCheckExceptionArgs)> ExceptionHandler;
  std::function<Task<>()> FinallyHandler;
};

/// Logs the work's failure, if any, and runs the handlers. Never fails.
Task<> ConcludeAsync(Guard guard, std::exception_ptr failure);

}  // namespace Internal

/// A piece of work whose failure must not escape: it is logged under the context, handed to the exception handler
/// and turned into the result's default value. Work and handlers are plain functions or coroutines, also capturing
/// ones. Made by `Safe::Check`.
template <class Work>
class [[nodiscard]] SafeTaskRun {
  using WorkTask = decltype(InvokeAsync(std::declval<Work>()));
  using Result = typename WorkTask::ResultType;

 public:
  SafeTaskRun(Work work, RunContext context) : _work(std::move(work)), _guard{.Context = std::move(context)} {}

  /// The handler takes `SafeCheckExceptionArgs`, and also hears of a cancellation. A second one replaces the first.
  SafeTaskRun& OnException(auto handler) {
    _guard.ExceptionHandler = [handler](SafeCheckExceptionArgs args) { return InvokeAsync(handler, std::move(args)); };
    return *this;
  }
  /// Runs after the work in every case. A second one replaces the first.
  SafeTaskRun& Finally(auto handler) {
    _guard.FinallyHandler = [handler] { return InvokeAsync(handler); };
    return *this;
  }
  SafeTaskRun& WithContext(RunContext context) {
    _guard.Context = std::move(context);
    return *this;
  }

  /// Starts the work at once.
  WorkTask RunAsync() const { return guardAsync(InvokeAsync(_work), _guard); }
  void RunAndForget() const { std::ignore = RunAsync(); }

  /// From any thread: at once on the home thread, else posted there.
  void RunInUIAndForget() const {
    if (IsHomeThread()) return RunAndForget();
    PostHome([run = *this] { run.RunAndForget(); });
  }

  /// The work is a plain function of values and runs on the pool; the handlers run at home.
  WorkTask RunInBackgroundAsync() const { return guardAsync(RunInBackground(_work), _guard); }
  void RunInBackgroundAndForget() const { std::ignore = RunInBackgroundAsync(); }

 private:
  static WorkTask guardAsync(WorkTask work, Internal::Guard guard) {
    const std::exception_ptr failure = co_await FailureOf(work);
    co_await Internal::ConcludeAsync(std::move(guard), failure);
    if (failure) co_return Result();
    co_return co_await std::move(work);
  }

  Work _work;
  Internal::Guard _guard;
};

/// Where event handlers, slots and background jobs enter. Only this and the task service drop a task.
/// The log names a run after the function that starts it, unless a context is given.
namespace Safe {

/// `Safe::Check(work).OnException(…).Finally(…).RunAndForget()`
template <class Work>
SafeTaskRun<Work> Check(Work work, RunContext context = std::source_location::current()) {
  return {std::move(work), std::move(context)};
}

/// Lets a task run on its own; its failure is logged.
template <class T>
void Forget(RunContext context, Task<T> task) {
  task.WhenDone([task, context = std::move(context)] {
    if (const auto failure = task.Failure()) std::ignore = Internal::ConcludeAsync({.Context = context}, failure);
  });
}
template <class T>
void Forget(Task<T> task, std::source_location caller = std::source_location::current()) {
  Forget(RunContext(caller), std::move(task));
}

/// The short form of `Check(work, context).RunAndForget()`.
template <class Work>
void Run(RunContext context, Work work) {
  if constexpr (IsTask<std::invoke_result_t<Work&>>) {
    Forget(std::move(context), InvokeAsync(std::move(work)));
  } else {
    try {
      work();
    } catch (...) {
      std::ignore = Internal::ConcludeAsync({.Context = std::move(context)}, std::current_exception());
    }
  }
}
template <std::invocable Work>
void Run(Work work, std::source_location caller = std::source_location::current()) {
  Run(RunContext(caller), std::move(work));
}

}  // namespace Safe
}  // namespace Ivra::Framework

namespace Ivra {
namespace Safe = Framework::Safe;
using Framework::SafeCheckExceptionArgs;
}  // namespace Ivra
