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

/// "endAsync", given "Task<> Ivra::UI::Dialog::endAsync(bool)::(anonymous class)::operator()() const": a lambda goes by
/// the function that it stands in.
QString functionIn(QString signature) {
  signature = signature.section("::(anonymous class)", 0, 0);
  signature.remove("(anonymous namespace)::");
  qsizetype depth = 0, begin = 0;  // Arguments of templates hold blanks, colons and brackets too.
  for (qsizetype i = 0; i < signature.size(); ++i) {
    const QChar c = signature[i];
    if (c == '<') ++depth;
    if (c == '>') --depth;
    if (depth > 0) continue;
    if (c == '(') return signature.mid(begin, i - begin);
    if (c == ' ' || c == ':') begin = i + 1;
  }
  return signature.mid(begin);
}

}  // namespace

QString RunContext::ToString() const {
  const auto* caller = std::get_if<std::source_location>(&_name);
  return caller ? functionIn(caller->function_name()) : std::get<QString>(_name);
}

Task<> SafeCheckExceptionArgs::ShowMessageAsync() const {
  return Resolve<ITaskService>()->OnExceptionAsync(Exception, false, Context);
}

Task<> Internal::ConcludeAsync(Guard guard, std::exception_ptr failure) {
  if (failure) logFailure("run", guard.Context.ToString(), failure);
  if (failure && guard.ExceptionHandler) {
    if (const auto second = co_await FailureOf(guard.ExceptionHandler({failure, guard.Context.ToString()})))
      logger.Error("Exception on exception handler", second);
  }
  if (guard.FinallyHandler) {
    if (const auto last = co_await FailureOf(guard.FinallyHandler()))
      logFailure("finalizer", guard.Context.ToString(), last);
  }
}

}  // namespace Ivra::Framework
