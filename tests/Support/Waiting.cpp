#include "Support/Waiting.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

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
  const QDeadlineTimer patience(60s);
  QTimer pulse;  // A condition may come true without any event.
  pulse.start(2ms);
  do {
    if (patience.hasExpired())
      throw TimeoutException(QString("%1:%2 waits in vain.").arg(caller.file_name()).arg(caller.line()));
    turn(QEventLoop::WaitForMoreEvents);
  } while (!condition());
}

void Settle() {
  turn(QEventLoop::AllEvents);
  // In this order: a job posts its result before its thread counts as idle.
  WaitUntil([] { return QThreadPool::globalInstance()->activeThreadCount() == 0 && !Framework::HasPostedWork(); });
}

}  // namespace Ivra::Testing
