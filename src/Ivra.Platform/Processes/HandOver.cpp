#include "Ivra.Platform/Processes/HandOver.h"

#include <QProcess>
#include <QTimer>
#include <chrono>
#include <memory>

namespace Ivra::Platform {
namespace {

// It may last as long as the program does, but it fails at once.
constexpr std::chrono::seconds TimeToFail{3};

}  // namespace

void HandOver(const QString& helper, const QStringList& arguments, std::function<void(bool)> answer) {
  auto* const process = new QProcess;  // Nobody's child: our end must not close the user's program.
  const auto once = [pending = std::make_shared<decltype(answer)>(std::move(answer))](bool isTaken) {
    if (const auto tell = std::exchange(*pending, {})) tell(isTaken);
  };
  const auto end = [process, once](bool isTaken) {
    once(isTaken);
    process->deleteLater();
  };
  QObject::connect(process, &QProcess::finished, process, [end](int code) { end(code == 0); });
  QObject::connect(process, &QProcess::errorOccurred, process, [end] { end(false); }, Qt::QueuedConnection);
  QTimer::singleShot(TimeToFail, process, [once] { once(true); });
  process->setProcessChannelMode(QProcess::ForwardedChannels);
  process->start(helper, arguments);
}

}  // namespace Ivra::Platform
