/*
 * Runs a helper process and turns its exit, its failure to start or its staying alive into one
 * answer, with a late failure told apart.
 */
#include "Ivra.Platform/Processes/HandOver.h"

#include <QProcess>
#include <QTimer>
#include <memory>

namespace Ivra::Platform {

void HandOver(const QString& helper, const QStringList& arguments, std::function<void(bool)> answer,
              std::function<void()> failedLate, std::chrono::milliseconds timeToFail) {
  auto* const process = new QProcess;  // Nobody's child: our end must not close the user's program.
  const auto tell = [=, pending = std::make_shared<decltype(answer)>(std::move(answer))](bool isTaken) {
    // The first call takes the answer out. A helper that exits with 1 after five seconds thus
    // gives a success at three, then `failedLate`.
    if (const auto first = std::exchange(*pending, {}))
      first(isTaken);
    else if (!isTaken && failedLate)
      failedLate();
  };
  const auto end = [process, tell](bool isTaken) {
    tell(isTaken);
    process->deleteLater();
  };
  QObject::connect(process, &QProcess::finished, process, [end](int code) { end(code == 0); });
  const auto onError = [end](QProcess::ProcessError error) {
    if (error == QProcess::FailedToStart) end(false);  // Whatever has started finishes, too.
  };
  // Queued, so that an error raised inside `start` is still told from the event loop.
  QObject::connect(process, &QProcess::errorOccurred, process, onError, Qt::QueuedConnection);
  // The process is the timer's context: once it is deleted, the timer tells nothing.
  QTimer::singleShot(timeToFail, process, [tell] { tell(true); });
  process->setProcessChannelMode(QProcess::ForwardedChannels);
  process->start(helper, arguments);
}

}  // namespace Ivra::Platform
