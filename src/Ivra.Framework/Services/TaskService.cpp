#include "Ivra.Framework/Services/TaskService.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/DiskRefusal.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"TaskService"};

/// What the user can do, where the failure's own words don't say it.
QString adviceAgainst(const std::exception_ptr& failure) {
  if (Is<InvalidDataException>(failure)) return Res::Get("TaskService.Advice.Damaged");
  if (Is<Disk::DiskRefusal>(failure)) {
    if (Is<DiskFullException>(failure)) return Res::Get("TaskService.Advice.Full");
    if (Is<UnauthorizedAccessException>(failure)) return Res::Get("TaskService.Advice.NoAccess");
    if (Is<FileNotFoundException>(failure)) return Res::Get("TaskService.Advice.Missing");
  }
  return Is<Exception>(failure) ? QString() : Res::Get("TaskService.Failure.Advice");
}

}  // namespace

Task<> TaskService::OnExceptionAsync(std::exception_ptr failure, bool silent, QString context) {
  logger.UIException(failure, context);
  if (silent) co_return;
  co_await _dialogs->AskAsync({.Title = Res::Get("TaskService.Failure.Title"),
                               .Text = MessageOf(failure),
                               .Hint = adviceAgainst(failure),
                               .IsFailure = true});
}

Subscription TaskService::showLoading(UIProgress progress, QString title, std::function<void()> onCancel) {
  return _dialogs->OnProgressLoading(std::move(progress), std::move(title), std::move(onCancel));
}

}  // namespace Ivra::Framework
