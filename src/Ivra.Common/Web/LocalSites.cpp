#include "Ivra.Common/Web/LocalSites.h"

#include <QCoreApplication>
#include <QRandomGenerator>
#include <QTcpSocket>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/UI/NextSignal.h"

namespace Ivra::Common {
namespace {

constexpr Logger logger{"LocalSites"};
constexpr char SecretHeader[] = "X-Kova-Item";
constexpr qsizetype LongestHead = 256 * 1024;  // Cookies of a site of one's own may fill it.
constexpr qint64 Chunk = 256 * 1024;

struct Request {
  QByteArray Method;
  QUrl Address;
  QHash<QByteArray, QByteArray> Headers;  // By their names in lower case.
};

std::optional<Request> parse(const QByteArray& head) {
  const QList<QByteArray> lines = head.split('\n');
  const QList<QByteArray> first = lines.first().trimmed().split(' ');
  if (first.size() != 3 || !first[1].startsWith('/')) return std::nullopt;
  Request request{.Method = first[0], .Address = {}, .Headers = {}};
  for (const QByteArray& line : lines.mid(1))
    if (const qsizetype colon = line.indexOf(':'); colon > 0)
      request.Headers[line.left(colon).trimmed().toLower()] = line.mid(colon + 1).trimmed();
  request.Address = QUrl::fromEncoded("http://" + request.Headers.value("host") + first[1]);
  return request;
}

/// The first byte and the one after the last. Nothing for what no part of the file can answer.
std::optional<std::pair<qint64, qint64>> rangeOf(const QByteArray& header, qint64 size) {
  const QList<QByteArray> ends = header.mid(int(strlen("bytes="))).split('-');
  if (!header.startsWith("bytes=") || header.contains(',') || ends.size() != 2) return std::pair(qint64(0), size);
  bool hasStart = false;
  bool hasEnd = false;
  const qint64 start = ends[0].toLongLong(&hasStart);
  const qint64 end = ends[1].toLongLong(&hasEnd);
  const std::pair range = hasStart ? std::pair(start, hasEnd ? std::min(end, size - 1) + 1 : size)
                                   : std::pair(std::max(qint64(0), size - end), size);
  if ((!hasStart && !hasEnd) || range.first < 0 || range.first >= range.second) return std::nullopt;
  return range;
}

}  // namespace

/// One of the engine's. It holds a file only while it answers with it.
class LocalSites::Connection final : public QObject {
 public:
  Connection(QTcpSocket* socket, const LocalSites& sites) : QObject(socket), _socket(*socket), _sites(sites) {
    connect(socket, &QTcpSocket::readyRead, this, &Connection::read);
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
  }

 private:
  void read() {
    if (_isAnswering) return;
    _received += _socket.readAll();
    const qsizetype end = _received.indexOf("\r\n\r\n");
    if (end < 0 && _received.size() <= LongestHead) return;
    const std::optional<Request> request = end < 0 ? std::nullopt : parse(_received.left(end));
    if (!request) return _socket.abort();
    _received.remove(0, end + 4);
    _isAnswering = true;
    Safe::Forget("LocalSites", answerAsync(this, *request));
  }

  static Task<> answerAsync(QPointer<Connection> self, Request request) {
    const std::exception_ptr failure = co_await FailureOf(sendAsync(self, std::move(request)));
    if (failure) logger.Warn("A page's file could not be sent", failure);
    if (!self) co_return;
    if (failure) co_return self->_socket.abort();
    self->_isAnswering = false;
    self->read();
  }

  static Task<> sendAsync(QPointer<Connection> self, Request request) {
    if (request.Headers.value(QByteArray(SecretHeader).toLower()) != self->_sites._secret)
      co_return self->sendHead("403 Forbidden", 0);
    if (request.Method != "GET" && request.Method != "HEAD") {
      self->sendHead("405 Method Not Allowed", 0, "Connection: close\r\n");  // Its body would follow.
      co_return self->_socket.disconnectFromHost();
    }
    const std::shared_ptr<ByteStream> file =
        co_await self->_sites.findAsync(request.Address.host(), request.Address.path(QUrl::FullyDecoded).mid(1),
                                        request.Address.query(QUrl::FullyDecoded));
    if (!self) co_return;
    if (!file) co_return self->sendHead("404 NotFound", 0);

    const QByteArray wanted = request.Headers.value("range");
    const auto range = rangeOf(wanted, file->Size());
    const QByteArray size = QByteArray::number(file->Size());
    if (!wanted.isEmpty() && !range)
      co_return self->sendHead("416 Range Not Satisfiable", 0, "Content-Range: bytes */" + size + "\r\n");
    const auto [from, to] = range.value_or(std::pair(qint64(0), file->Size()));
    QByteArray headers = "Accept-Ranges: bytes\r\nCache-Control: no-cache\r\n";
    if (!file->ContentType().isEmpty()) headers += "Content-Type: " + file->ContentType().toLatin1() + "\r\n";
    if (!wanted.isEmpty())
      headers +=
          "Content-Range: bytes " + QByteArray::number(from) + '-' + QByteArray::number(to - 1) + '/' + size + "\r\n";
    self->sendHead(wanted.isEmpty() ? "200 Ok" : "206 Partial Content", to - from, headers);
    if (request.Method == "GET") co_await sendBodyAsync(self, file, from, to);
  }

  /// Only as fast as the page takes it: a film never lies in memory.
  static Task<> sendBodyAsync(QPointer<Connection> self, std::shared_ptr<ByteStream> file, qint64 from, qint64 to) {
    while (self && from < to) {
      const QByteArray bytes = co_await file->ReadAtAsync(from, std::min(Chunk, to - from));
      if (bytes.isEmpty()) throw Exception("The file has become shorter.");
      if (!self) co_return;
      self->_socket.write(bytes);
      from += bytes.size();
      while (self && self->_socket.bytesToWrite() > Chunk) {
        NextSignal progress;
        progress.Watch(&self->_socket, &QIODevice::bytesWritten);
        progress.Watch(&self->_socket, &QAbstractSocket::disconnected);
        co_await progress.WaitAsync();
      }
    }
  }

  void sendHead(const QByteArray& status, qint64 length, const QByteArray& headers = {}) {
    _socket.write("HTTP/1.1 " + status + "\r\nContent-Length: " + QByteArray::number(length) + "\r\n" + headers +
                  "\r\n");
  }

  QTcpSocket& _socket;
  const LocalSites& _sites;
  QByteArray _received;
  bool _isAnswering = false;
};

LocalSites& LocalSites::Instance() {
  static const QPointer<LocalSites> sites = new LocalSites;
  return *sites;
}

LocalSites::LocalSites() : QObject(QCoreApplication::instance()), _secret(32, '\0') {
  QRandomGenerator::system()->generate(reinterpret_cast<quint32*>(_secret.data()),
                                       reinterpret_cast<quint32*>(_secret.data() + _secret.size()));
  _secret = _secret.toHex();
  connect(&_server, &QTcpServer::newConnection, this, [this] {
    while (QTcpSocket* const socket = _server.nextPendingConnection()) new Connection(socket, *this);
  });
  if (!_server.listen(QHostAddress::LocalHost))
    logger.Error("Pages on this computer cannot be shown: " + _server.errorString());
}

bool LocalSites::IsLocal(const QUrl& address) {
  const QString host = address.host();
  return host.startsWith(Prefix) && host.endsWith(Domain);
}

Subscription LocalSites::Open(const QString& host, FileSource files) {
  const int id = ++_lastId;
  _sites.push_back({id, host, std::move(files)});
  return Subscription([this, id] { std::erase_if(_sites, [id](const Site& site) { return site.Id == id; }); });
}

void LocalSites::Admit(WebRequest& request) {
  if (!IsLocal(request.Address)) return;
  const bool isOwn = request.Initiator.host() == request.Address.host() && request.Initiator.scheme() == u"http";
  // An empty initiator proves nothing: a foreign page's sandboxed frame has none either.
  const bool isExpected = request.IsPage && _expected.removeOne(request.Address.adjusted(QUrl::RemoveFragment));
  if (isOwn || isExpected) request.Headers.emplace_back(SecretHeader, _secret);
}

Task<std::shared_ptr<ByteStream>> LocalSites::findAsync(QString host, QString path, QString query) const {
  std::vector<FileSource> sources;  // A site may close meanwhile.
  for (const Site& site : _sites | std::views::reverse)
    if (site.Host == host) sources.push_back(site.Files);
  for (const FileSource& files : sources)
    if (auto file = co_await files(path, query)) co_return file;
  co_return nullptr;
}

}  // namespace Ivra::Common
