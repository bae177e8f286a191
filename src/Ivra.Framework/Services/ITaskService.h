#pragma once
#include <QString>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"

namespace Ivra::Framework {

struct CheckOptions {
  bool Silent = false;             ///< A failure is logged, but not shown.
  bool Rethrow = false;            ///< Once reported, a failure or cancellation goes on to the caller.
  std::function<void()> OnCancel;  ///< Gives the loading indicator a Cancel button.
};

/// Runs what a user asked for, and tells the user when it fails.
///
/// Work is a plain function or one that gives a task, also a capturing coroutine; it starts at once. The answer says
/// whether it succeeded: a `bool`, or an `optional` of its result. After a failure it comes when the dialog has closed.
class ITaskService {
 public:
  virtual ~ITaskService() = default;

  /// A task that is cancelled is no failure.
  template <class Work>
  auto CheckAsync(Work work, CheckOptions options = {}) {
    constexpr bool mayBeCanceled = IsTask<std::invoke_result_t<Work&>>;
    return concludeAsync(InvokeAsync(std::move(work)), {}, std::move(options), mayBeCanceled);
  }

  /// The same under the loading indicator. Work that takes a `UIProgress` shows what it reports there below `message`.
  template <class Work>
  auto CheckWithLoadingAsync(Work work, QString message, CheckOptions options = {}) {
    const auto progress = std::make_shared<UIProgressInfo>();
    if constexpr (std::is_invocable_v<Work&, UIProgress>) {
      Subscription indicator = showLoading(progress, std::move(message), options.OnCancel);
      const bool mayBeCanceled = options.OnCancel != nullptr;
      return concludeAsync(InvokeAsync(std::move(work), progress), std::move(indicator), options, mayBeCanceled);
    } else {
      progress->Report(std::move(message));
      Subscription indicator = showLoading(progress, {}, options.OnCancel);
      return concludeAsync(InvokeAsync(std::move(work)), std::move(indicator), options, true);
    }
  }

  /// Logs the failure and, unless `silent`, shows it. Ends when the dialog has been closed.
  virtual Task<> OnExceptionAsync(std::exception_ptr failure, bool silent = false, QString context = {}) = 0;

 private:
  template <class T>
  using Outcome = std::conditional_t<std::is_void_v<T>, bool, std::optional<T>>;

  virtual Subscription showLoading(UIProgress progress, QString title, std::function<void()> onCancel) = 0;

  template <class T>
  Task<Outcome<T>> concludeAsync(Task<T> run, Subscription indicator, CheckOptions options, bool mayBeCanceled) {
    const std::exception_ptr failure = co_await FailureOf(run);
    indicator.Reset();
    if (failure) {
      if (!mayBeCanceled || !IsCancellation(failure)) co_await OnExceptionAsync(failure, options.Silent);
      if (options.Rethrow) std::rethrow_exception(failure);
      co_return Outcome<T>();
    }
    if constexpr (std::is_void_v<T>)
      co_return true;
    else
      co_return Outcome<T>(std::in_place, co_await std::move(run));
  }
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ITaskService;
}
