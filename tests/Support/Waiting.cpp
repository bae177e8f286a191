#include "Support/Waiting.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Testing {
namespace {

void turn(QEventLoop::ProcessEventsFlags flags) {
  QCoreApplication::processEvents(flags);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

}  // namespace

void WaitUntil(const std::function<bool()>& condition, std::source_location caller) {
  if (condition()) return;
  const QDeadlineTimer patience(Patience);
  QTimer pulse;  // A condition may come true without any event.
  pulse.start(2ms);
  do {
    if (patience.hasExpired())
      throw TimeoutException(QString("%1:%2 waits in vain.").arg(caller.file_name()).arg(caller.line()));
    turn(QEventLoop::WaitForMoreEvents);
  } while (!condition());
}

void Settle() {
  // In this order: a job posts its result before its thread counts as idle.
  const auto isIdle = [] { return !Framework::HasJobs() && QThreadPool::globalInstance()->activeThreadCount() == 0; };
  turn(QEventLoop::AllEvents);
  WaitUntil(isIdle);
  // On a busy machine, a film has always posted its next frame: so it isn't over when nothing is left, but when all has
  // run that was posted before, a few times over.
  for (int round = 0; round < 10 && Framework::HasPostedWork(); ++round) {
    const auto hasRun = std::make_shared<bool>(false);
    Framework::PostHome([hasRun] { *hasRun = true; });
    WaitUntil([&] { return *hasRun && isIdle(); });
  }
}

}  // namespace Ivra::Testing
