// What any program on this computer can send to the server of the items' own pages. After the first line, the secret is
// added.
#include <QTcpSocket>

#include "Application.h"
#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/Waiting.h"

using namespace Ivra;
using Common::LocalSites;

namespace {

// These ten bytes are the whole page, and so the largest Content-Length an answer may announce.
constexpr QByteArrayView Content = "0123456789";

// Expect has to come before Admit, which puts the header into the request; first() needs it to be
// there.
QByteArray secretHeader() {
  Common::WebRequest request{.Address = QUrl("http://" + LocalSites::HostOf("item") + "/page"), .IsPage = true};
  LocalSites::Instance().Expect(request.Address);
  LocalSites::Instance().Admit(request);
  const auto& [name, value] = request.Headers.first();
  return name + ": " + value + "\r\n";
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // The static subscription keeps the site open between inputs. An empty path gets a null stream,
  // any other path the ten bytes.
  static const Subscription site = LocalSites::Instance().Open(
      LocalSites::HostOf("item"), [](const QString& path, const QString&) -> Task<std::shared_ptr<ByteStream>> {
        co_return path.isEmpty() ? nullptr : std::make_shared<MemoryStream>(Content.toByteArray());
      });
  static const QByteArray secret = secretHeader();

  QByteArray request = Fuzz::BytesOf(data, size) + "\r\n\r\n";
  // The appended line ends guarantee that a '\n' is found, so the secret lands right behind the
  // first line even when the input is empty.
  request.insert(request.indexOf('\n') + 1, secret);
  QTcpSocket page;
  page.connectToHost(QHostAddress::LocalHost, LocalSites::Instance().Port());
  page.write(request);
  // A server that closes without a word ends the wait too.
  Testing::WaitUntil([&] { return page.bytesAvailable() > 0 || page.state() == QAbstractSocket::UnconnectedState; });
  const QByteArray answer = page.readAll();
  // Text that is no number counts as 0 and passes the check below.
  const QByteArray length = answer.mid(answer.indexOf("Content-Length: ") + 16).split('\r').first();
  if (!answer.isEmpty() && length.toLongLong() > Content.size()) qFatal("The page gets more than there is.");
  return 0;
}
