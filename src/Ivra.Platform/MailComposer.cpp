#include "Ivra.Platform/MailComposer.h"

#include <QStandardPaths>

#include "Ivra.Platform/Processes/HandOver.h"

namespace Ivra::Platform {
namespace {

constexpr auto Program = "xdg-email";

}  // namespace

bool MailComposer::IsAvailable() const { return !QStandardPaths::findExecutable(Program).isEmpty(); }

void MailComposer::Compose(const MailDraft& draft, std::function<void(bool)> answer) {
  QStringList arguments{"--utf8"};
  if (!draft.Subject.isEmpty()) arguments << "--subject" << draft.Subject;
  if (!draft.Body.isEmpty()) arguments << "--body" << draft.Body;
  for (const FilePath& file : draft.Attachments) arguments << "--attach" << file.ToString();

  HandOver(Program, arguments, std::move(answer));
}

}  // namespace Ivra::Platform
