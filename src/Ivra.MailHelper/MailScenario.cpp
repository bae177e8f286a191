/*
 * Fetches one mail over a local socket and opens it as a draft. The token goes first, then
 * "getMail", and "success" only once the draft was taken. Each message is one line that waits for
 * one line in return, so the two sides strictly take turns. What goes wrong in the exchange is
 * thrown to the caller.
 */
#include "Ivra.MailHelper/MailScenario.h"

#include <QEventLoop>
#include <QLocalSocket>
#include <optional>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::MailHelper {
namespace {

constexpr int Patience = 10'000;  // Milliseconds.

/// The line that the program answers to this one.
QByteArray ask(QLocalSocket& program, const QByteArray& line) {
  program.write(line + '\n');
  // An answer may arrive in pieces, so this waits until a whole line is there. `Patience` limits
  // each wait, not their sum.
  while (!program.canReadLine())
    if (!program.waitForReadyRead(Patience))
      throw Exception("The program that should have started this one does not answer.");
  return program.readLine();
}

QString request(QLocalSocket& program, const char* command) {
  return ParseJson(ask(program, PrintJson(JsonObject{{"mapi", command}})))["mapi"].ToText();
}

Platform::MailDraft draftOf(const Json& mail) {
  Platform::MailDraft draft{
      .Recipient = mail["To"].ToText(), .Subject = mail["Subject"].ToText(), .Body = mail["Body"].ToText()};
  // Anything but an array leaves the draft without attachments.
  if (const JsonArray* files = mail["Attachments"].AsArray())
    for (const Json& file : *files) draft.Attachments.emplace_back(file.ToText());
  return draft;
}

bool open(Platform::MailComposer& mails, const Platform::MailDraft& draft) {
  std::optional<bool> isTaken;
  QEventLoop waiting;
  mails.Compose(draft, [&](bool answer) {
    isTaken = answer;
    waiting.quit();
  });
  // `Compose` may answer before it returns. A `quit` before `exec` has no effect, so the loop
  // would then never end.
  if (!isTaken) waiting.exec();
  return *isTaken;
}

}  // namespace

int RunMailScenario(Platform::MailComposer& mails, Platform::IDesktopNotifications& notifications) {
  QLocalSocket program;
  program.connectToServer(qEnvironmentVariable("KOVA_HELPER_SOCKET"));
  // The answer must be read here, or the next request would take it for its own.
  ask(program, qgetenv("KOVA_HELPER_TOKEN"));
  // The mail is JSON within the text of a JSON answer, hence the second parse.
  const Json mail = ParseJson(request(program, "getMail"));
  if (!mail.AsObject()) throw Exception("There is no mail to open.");
  if (open(mails, draftOf(mail))) {
    request(program, "success");
    return EXIT_SUCCESS;
  }
  notifications.Show({.Title = Res::Get("MailHelper.Failed"), .Text = Res::Get("MailHelper.FailedText")});
  return EXIT_FAILURE;
}

}  // namespace Ivra::MailHelper
