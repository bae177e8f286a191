#pragma once
#include <QMap>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>
#include <chrono>
#include <functional>
#include <optional>
#include <variant>

namespace Ivra::Testing {

using HttpHeaders = QMap<QByteArray, QByteArray>;

struct HttpRequest {
  QByteArray Method;
  QUrl Url;
  HttpHeaders Headers;  // By their names in lower case.
  QByteArray Body;      // Empty if an upload's receiver took it.
};

struct HttpResponse {
  /// What becomes of the connection after the answer. One that was cut short (`SendOnly`) closes instead of staying
  /// open.
  enum class Then { StayOpen, Close, Stall };

  /// With 0 the connection ends without any answer.
  int Status = 200;
  QByteArray Body;
  HttpHeaders Headers;
  /// Announces the whole body, but sends only so many bytes of it.
  std::optional<qint64> SendOnly;
  Then Afterwards = Then::StayOpen;
  /// Sent in place of `Body`: an open device, from its position to its end, or as many bytes as a "Content-Length" in
  /// `Headers` says. It is read only as fast as the client takes it, so that a film never lies in memory.
  std::shared_ptr<QIODevice> Content;
};

/// What happens to one request whose body is too large to keep.
struct HttpUpload {
  /// Called with each piece of the body as it arrives.
  std::function<void(const QByteArray& piece)> Receive;
  /// Called once, after the last piece. A body that is cut off gets no answer.
  std::function<HttpResponse()> Answer;
};

/// A real HTTP server on loopback, served by the home thread's event loop. A path without a route is not found.
///
/// A route's path is exact, or ends in "/*" and then serves all paths below that prefix; the longest that fits is
/// taken. Connections stay open for further requests, as clients expect. Requests need a "Content-Length" if they have
/// a body.
class HttpServer {
 public:
  using Handler = std::function<HttpResponse(const HttpRequest&)>;
  /// Called when a request's head has arrived, and its body not yet.
  using UploadHandler = std::function<HttpUpload(const HttpRequest&)>;
  /// Owns the socket from then on, and must delete it. The whole request can still be read from it, as
  /// `QWebSocketServer::handleConnection` needs it.
  using SocketHandler = std::function<void(const HttpRequest&, QTcpSocket*)>;

  HttpServer();

  /// All give the route's address, which for "/tiles/*" ends in "/tiles/". A later route replaces one of the same path.
  QUrl Route(const QString& path, Handler handler);
  QUrl Route(const QString& path, HttpResponse response);
  QUrl RouteUpload(const QString& path, UploadHandler handler);
  /// For WebSockets, endless streams and whatever else is no single answer.
  QUrl RouteSocket(const QString& path, SocketHandler handler);

  /// Answers a connection that was made elsewhere, such as one that speaks TLS. The server owns its socket then.
  void Serve(QTcpSocket* socket);

  /// Cuts all connections, and takes none until it comes back at the same address.
  void GoAway();
  void ComeBack();

  /// Before each answer.
  std::chrono::milliseconds Delay{0};

  QUrl Address(const QString& path) const;
  /// Those that have arrived whole or were handed over, oldest first.
  const std::vector<HttpRequest>& Requests() const { return _requests; }

 private:
  class Connection;
  using AnyHandler = std::variant<Handler, UploadHandler, SocketHandler>;

  QUrl route(const QString& path, AnyHandler handler);
  AnyHandler find(const QString& path) const;

  QMap<QString, AnyHandler> _routes;
  std::vector<HttpRequest> _requests;
  QTcpServer _server;
  quint16 _port = 0;
};

}  // namespace Ivra::Testing
