// What any program on this computer can send to the listener that waits for the browser to come back from a sign-in.
// "STATE" stands for the secret that only the browser has.
#include <QTcpSocket>

#include "Application.h"
#include "Ivra.Core.UI/Services/Accounts/Internal/BrowserSignIn.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/Authority.h"
#include "Support/Waiting.h"

using namespace Ivra;
using Testing::Authority;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Authority& authority = *new Authority;
  authority.Behaviour = Authority::User::WalksAway;
  std::stop_source user;
  const auto begin = [&] {
    return Core::UI::AuthorizeInBrowserAsync(authority.Server.Address("/"), {}, user.get_token());
  };
  auto signIn = begin();
  // The system keeps the port of each closed connection for a minute, and many runs use up all of them.
  for (; authority.Visits.empty(); signIn = begin()) Testing::WaitFor(Delay(1s));
  const QUrlQuery visit = std::exchange(authority.Visits, {}).back();

  const QByteArray sent = Fuzz::BytesOf(data, size);
  QTcpSocket program;
  program.connectToHost(QHostAddress::LocalHost,
                        quint16(QUrl(visit.queryItemValue("redirect_uri", QUrl::FullyDecoded)).port()));
  program.write(QByteArray(sent).replace("STATE", visit.queryItemValue("state").toLatin1()) + "\r\n\r\n");
  Testing::WaitUntil([&] { return program.state() == QAbstractSocket::UnconnectedState; });
  Testing::Settle();
  if (signIn.IsDone() && !sent.contains("STATE")) qFatal("A stranger has answered.");
  user.request_stop();
  Testing::WaitFor(FailureOf(signIn));
  return 0;
}
