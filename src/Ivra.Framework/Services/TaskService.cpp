#include "Ivra.Framework/Services/TaskService.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework {
namespace {
constexpr Logger logger{"TaskService"};
}

Task<> TaskService::OnExceptionAsync(std::exception_ptr failure, bool silent, QString context) {
  logger.UIException(failure, context);
  if (silent) co_return;
  co_await _dialogs->AskAsync({.Title = Res::Get("TaskService.Failure.Title"),
                               .Text = MessageOf(failure),
                               .Hint = Res::Get("TaskService.Failure.Advice"),
                               .IsFailure = true});
}

Subscription TaskService::showLoading(UIProgress progress, QString title, std::function<void()> onCancel) {
  return _dialogs->OnProgressLoading(std::move(progress), std::move(title), std::move(onCancel));
}

}  // namespace Ivra::Framework
