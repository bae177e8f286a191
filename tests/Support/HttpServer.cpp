#include "Support/HttpServer.h"

#include <netinet/in.h>
#include <netinet/tcp.h>

#include <QTimer>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Testing {
namespace {

constexpr qint64 PieceSize = 1 << 18;
constexpr qint64 MaxHeadSize = 1 << 16;
constexpr qint64 ReadAhead = 1 << 20;  // However slowly a large upload is worked off.
constexpr int PacketSize = 1460;       // As on a network. With loopback's 64 KB, many an upload's end waits 40 ms.

HttpRequest parseHead(const QByteArray& head) {
  QByteArrayList lines = head.split('\n');
  const QByteArrayList words = lines.takeFirst().split(' ');
  HttpRequest request{.Method = words.value(0), .Url = QUrl::fromEncoded(words.value(1))};
  for (const QByteArray& line : lines) {
    const qsizetype colon = line.indexOf(':');
    request.Headers[line.left(colon).toLower()] = line.mid(colon + 1).trimmed();
  }
  return request;
}

}  // namespace

/// One client's requests, each answered before the next is read. Ends with its socket.
class HttpServer::Connection final : public QObject {
 public:
  Connection(HttpServer& server, QTcpSocket* socket) : QObject(socket), _server(server), _socket(socket) {
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    connect(socket, &QTcpSocket::readyRead, this, &Connection::read);
    connect(socket, &QTcpSocket::bytesWritten, this, [this] {
      if (!_content) return;
      sendContent();
      read();  // The next request may have arrived meanwhile.
    });
  }

 private:
  void read() {
    while (!_isAnswering && (_request || readHead()) && readBody()) {
      if (_server.Delay.count() == 0) {
        answer();
        continue;
      }
      _isAnswering = true;
      QTimer::singleShot(_server.Delay, this, [this] {
        _isAnswering = false;
        answer();
        read();
      });
    }
  }

  /// False while it has not arrived, and when the socket was handed over.
  bool readHead() {
    const QByteArray received = _socket->peek(MaxHeadSize);
    const qsizetype size = received.indexOf("\r\n\r\n");
    if (size < 0) return false;
    _request = parseHead(received.left(size));
    const AnyHandler handler = _server.find(_request->Url.path());
    if (const auto* takeOver = std::get_if<SocketHandler>(&handler)) {
      handOver(*takeOver);
      return false;
    }

    _socket->skip(size + 4);
    _missing = _request->Headers.value("content-length").toLongLong();
    if (const auto* open = std::get_if<UploadHandler>(&handler)) {
      _upload = (*open)(*_request);
    } else {
      _upload = {.Receive = [this](const QByteArray& piece) { _request->Body += piece; },
                 .Answer = [this, handler = std::get<Handler>(handler)] { return handler(*_request); }};
    }
    if (_request->Headers.value("expect").toLower() == "100-continue") _socket->write("HTTP/1.1 100 Continue\r\n\r\n");
    return true;
  }

  void handOver(const SocketHandler& takeOver) {
    _server._requests.push_back(*_request);
    _socket->disconnect(this);
    _socket->disconnect(_socket);
    _socket->setReadBufferSize(0);
    _socket->setParent(nullptr);
    setParent(nullptr);
    deleteLater();
    takeOver(*_request, _socket);
  }

  bool readBody() {
    while (_missing > 0 && _socket->bytesAvailable() > 0) {
      const QByteArray piece = _socket->read(std::min(_missing, PieceSize));
      _missing -= piece.size();
      _upload.Receive(piece);
    }
    return _missing <= 0;
  }

  void answer() {
    _server._requests.push_back(*_request);
    HttpResponse response = _upload.Answer();
    _upload = {};
    if (response.Status == 0) {
      _isAnswering = true;
      return _socket->disconnectFromHost();
    }
    if (!response.Headers.contains("Content-Length"))
      response.Headers["Content-Length"] = QByteArray::number(
          response.Content ? response.Content->size() - response.Content->pos() : response.Body.size());

    const bool isLast = _request->Headers.value("connection").toLower() == "close";
    _afterwards = response.Afterwards;
    if (_afterwards == HttpResponse::Then::StayOpen && (isLast || response.SendOnly))
      _afterwards = HttpResponse::Then::Close;
    if (_afterwards == HttpResponse::Then::Close) response.Headers["Connection"] = "close";

    QByteArray head = "HTTP/1.1 " + QByteArray::number(response.Status) + " Status\r\n";
    for (const auto& [name, value] : response.Headers.asKeyValueRange()) head += name + ": " + value + "\r\n";
    _socket->write(head + "\r\n");

    _isAnswering = true;
    const bool hasBody = _request->Method != "HEAD";
    _request.reset();
    if (hasBody && response.Content) {
      _content = response.Content;
      _unsent = response.SendOnly.value_or(response.Headers["Content-Length"].toLongLong());
      sendContent();
    } else {
      if (hasBody) _socket->write(response.Body.left(response.SendOnly.value_or(response.Body.size())));
      finish();
    }
  }

  void sendContent() {
    while (_unsent > 0 && _socket->bytesToWrite() < PieceSize) {
      const QByteArray piece = _content->read(std::min(_unsent, PieceSize));
      if (piece.isEmpty()) {  // The device held less than was announced: the client must not wait for the rest.
        _afterwards = HttpResponse::Then::Close;
        _unsent = 0;
      }
      _unsent -= piece.size();
      _socket->write(piece);
    }
    if (_unsent > 0) return;
    _content.reset();
    finish();
  }

  void finish() {
    if (_afterwards == HttpResponse::Then::Close) _socket->disconnectFromHost();
    if (_afterwards == HttpResponse::Then::StayOpen) _isAnswering = false;
  }

  HttpServer& _server;
  QTcpSocket* _socket;
  std::optional<HttpRequest> _request;
  qint64 _missing = 0;
  HttpUpload _upload;
  bool _isAnswering = false;
  std::shared_ptr<QIODevice> _content;
  qint64 _unsent = 0;
  HttpResponse::Then _afterwards = HttpResponse::Then::StayOpen;
};

HttpServer::HttpServer() {
  ComeBack();
  QObject::connect(&_server, &QTcpServer::newConnection, [this] {
    while (QTcpSocket* socket = _server.nextPendingConnection()) Serve(socket);
  });
}

void HttpServer::ComeBack() {
  if (!_server.listen(QHostAddress::LocalHost, _port)) throw Exception("Cannot listen: " + _server.errorString());
  _port = _server.serverPort();
  setsockopt(static_cast<int>(_server.socketDescriptor()), IPPROTO_TCP, TCP_MAXSEG, &PacketSize, sizeof PacketSize);
}

void HttpServer::GoAway() {
  _server.close();
  for (QTcpSocket* socket : _server.findChildren<QTcpSocket*>()) socket->abort();
}

void HttpServer::Serve(QTcpSocket* socket) {
  socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);  // Else a body waits 40 ms behind its head.
  socket->setReadBufferSize(ReadAhead);
  socket->setParent(&_server);
  new Connection(*this, socket);
}

QUrl HttpServer::Route(const QString& path, Handler handler) { return route(path, std::move(handler)); }

QUrl HttpServer::Route(const QString& path, HttpResponse response) {
  return Route(path, [response = std::move(response)](const HttpRequest&) { return response; });
}

QUrl HttpServer::RouteUpload(const QString& path, UploadHandler handler) { return route(path, std::move(handler)); }

QUrl HttpServer::RouteSocket(const QString& path, SocketHandler handler) { return route(path, std::move(handler)); }

QUrl HttpServer::Address(const QString& path) const {
  return QUrl("http://127.0.0.1:" + QString::number(_port) + path);
}

QUrl HttpServer::route(const QString& path, AnyHandler handler) {
  _routes[path] = std::move(handler);
  return Address(path.endsWith("/*") ? path.chopped(1) : path);
}

HttpServer::AnyHandler HttpServer::find(const QString& path) const {
  if (const auto exact = _routes.find(path); exact != _routes.end()) return *exact;
  for (qsizetype end = path.size(); end > 0;) {
    end = std::max<qsizetype>(path.lastIndexOf('/', end - 1), 0);
    if (const auto below = _routes.find(path.left(end) + "/*"); below != _routes.end()) return *below;
  }
  return Handler([](const HttpRequest&) { return HttpResponse{.Status = 404, .Body = "Not found"}; });
}

}  // namespace Ivra::Testing
