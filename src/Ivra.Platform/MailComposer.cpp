#include "Ivra.Platform/MailComposer.h"

#include <QRegularExpression>
#include <QStandardPaths>

#include "Ivra.Platform/Processes/HandOver.h"

namespace Ivra::Platform {
namespace {

constexpr auto Program = "xdg-email";

/// The program takes options and whole "mailto:" links in the same place, and these can attach any file of the user's.
QStringList plainAddresses(const QString& text) {
  static const QRegularExpression separators("[,;]"), address(R"(^[\w.+][\w.+-]*@[\w.+-]+$)");
  QStringList found;
  for (const QString& part : text.split(separators))
    if (address.match(part.trimmed()).hasMatch()) found << part.trimmed();
  return found;
}

}  // namespace

bool MailComposer::IsAvailable() const { return !QStandardPaths::findExecutable(Program).isEmpty(); }

void MailComposer::Compose(const MailDraft& draft, std::function<void(bool)> answer, std::function<void()> failedLate) {
  QStringList arguments{"--utf8"};
  if (!draft.Subject.isEmpty()) arguments << "--subject" << draft.Subject;
  if (!draft.Body.isEmpty()) arguments << "--body" << draft.Body;
  for (const FilePath& file : draft.Attachments) arguments << "--attach" << file.ToString();
  arguments << plainAddresses(draft.Recipient);

  HandOver(Program, arguments, std::move(answer), std::move(failedLate));
}

}  // namespace Ivra::Platform
