#pragma once
#include <QHash>
#include <QTcpServer>

#include "Ivra.Common/Web/WebRequest.h"
#include "Ivra.Framework/Core/Subscription.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Common {

/// Serves the files of open items to their own pages, as sites "http://kova_NAME.localhost" on loopback: only there do
/// storage, `fetch` and cookies work as on the web. A secret that the engine adds to an item's own requests keeps other
/// programs and foreign pages out.
class LocalSites final : public QObject {
 public:
  /// Null where there is no such file. The path begins with no "/", and nothing in it is escaped.
  using FileSource = std::function<Task<std::shared_ptr<ByteStream>>(QString path, QString query)>;

  /// What the engine resolves to this server: names that begin so and end with `Domain`.
  static constexpr QStringView Prefix = u"kova_";
  static constexpr QStringView Domain = u".localhost";

  /// Listens from the first call on, until the program ends.
  static LocalSites& Instance();

  quint16 Port() const { return _server.serverPort(); }

  static QString HostOf(const QString& site) { return Prefix.toString() + site + Domain.toString(); }
  static bool IsLocal(const QUrl& address);

  /// Serves the files until the handle ends. The youngest of several that open the same site answers first, and then
  /// the others: they must come from one place.
  [[nodiscard]] Subscription Open(const QString& host, FileSource files);

  /// The next load of that address as a page is the item's own, whoever asked for it.
  void Expect(const QUrl& address) { _expected.append(address.adjusted(QUrl::RemoveFragment)); }
  /// Asked for each request of every page.
  void Admit(WebRequest& request);

 private:
  class Connection;
  struct Site {
    int Id;
    QString Host;
    FileSource Files;
  };

  LocalSites();
  Task<std::shared_ptr<ByteStream>> findAsync(QString host, QString path, QString query) const;

  QTcpServer _server;
  QByteArray _secret;
  std::vector<Site> _sites;
  int _lastId = 0;
  QList<QUrl> _expected;  // An address may be there twice: for two instances of one item.
};

}  // namespace Ivra::Common
