#include "Ivra.Platform/MailComposer.h"

#include <QProcess>
#include <QStandardPaths>
#include <QTimer>

namespace Ivra::Platform {
namespace {

constexpr auto Program = "xdg-email";
// It may last as long as the mail program does, but it fails at once.
constexpr std::chrono::seconds TimeToFail{3};

}  // namespace

bool MailComposer::IsAvailable() const { return !QStandardPaths::findExecutable(Program).isEmpty(); }

void MailComposer::Compose(const MailDraft& draft, std::function<void(bool)> answer) {
  QStringList arguments{"--utf8"};
  if (!draft.Subject.isEmpty()) arguments << "--subject" << draft.Subject;
  if (!draft.Body.isEmpty()) arguments << "--body" << draft.Body;
  for (const FilePath& file : draft.Attachments) arguments << "--attach" << file.ToString();

  auto* const process = new QProcess;  // Nobody's child: our end must not close the user's draft.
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
  process->start(Program, arguments);
}

}  // namespace Ivra::Platform
