#include "Ivra.Framework/Core/Async/Safe.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/ITaskService.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"Safe"};

void logFailure(const QString& step, const QString& context, const std::exception_ptr& failure) {
  const QString description = step + ", context: " + (context.isEmpty() ? "[NoContext]" : context);
  if (IsCancellation(failure))
    logger.Info("task " + description + " canceled.");
  else
    logger.Error("An exception occured during task " + description, failure);
}

}  // namespace

Task<> SafeCheckExceptionArgs::ShowMessageAsync() const {
  return Resolve<ITaskService>()->OnExceptionAsync(Exception, false, Context);
}

Task<> Internal::ConcludeAsync(Guard guard, std::exception_ptr failure) {
  if (failure) logFailure("run", guard.Context, failure);
  if (failure && guard.ExceptionHandler) {
    if (const auto second = co_await FailureOf(guard.ExceptionHandler({failure, guard.Context})))
      logger.Error("Exception on exception handler", second);
  }
  if (guard.FinallyHandler) {
    if (const auto last = co_await FailureOf(guard.FinallyHandler())) logFailure("finalizer", guard.Context, last);
  }
}

}  // namespace Ivra::Framework
