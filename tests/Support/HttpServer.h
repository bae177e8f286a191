#pragma once
#include <QMap>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>
#include <functional>

namespace Ivra::Testing {

using HttpHeaders = QMap<QByteArray, QByteArray>;

struct HttpRequest {
  QByteArray Method;
  QUrl Url;
  HttpHeaders Headers;  // By their names in lower case.
  QByteArray Body;
};

struct HttpResponse {
  enum class Then { Close, Stall };

  int Status = 200;
  QByteArray Body;
  HttpHeaders Headers;
  /// Announces the whole body, but sends only so many bytes of it.
  std::optional<qsizetype> SendOnly;
  Then Afterwards = Then::Close;
};

/// A real HTTP server on loopback, served by the home thread's event loop. A path without a route is not found.
class HttpServer {
 public:
  using Handler = std::function<HttpResponse(const HttpRequest&)>;

  HttpServer();

  /// Both give the route's address.
  QUrl Route(const QString& path, Handler handler);
  QUrl Route(const QString& path, HttpResponse response);

  QUrl Address(const QString& path) const;
  const std::vector<HttpRequest>& Requests() const { return _requests; }

 private:
  void serve(QTcpSocket* socket);
  void answer(QTcpSocket* socket, const HttpRequest& request);

  QMap<QString, Handler> _routes;
  std::vector<HttpRequest> _requests;
  QTcpServer _server;
};

}  // namespace Ivra::Testing
