#include "Support/HttpServer.h"

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Testing {
namespace {

/// Empty until all of it has arrived.
std::optional<HttpRequest> parse(const QByteArray& received) {
  const qsizetype headEnd = received.indexOf("\r\n\r\n");
  if (headEnd < 0) return std::nullopt;
  QByteArrayList lines = received.left(headEnd).split('\n');
  const QByteArrayList words = lines.takeFirst().split(' ');
  HttpRequest request{.Method = words.value(0), .Url = QUrl::fromEncoded(words.value(1))};
  for (const QByteArray& line : lines) {
    const qsizetype colon = line.indexOf(':');
    request.Headers[line.left(colon).toLower()] = line.mid(colon + 1).trimmed();
  }
  if (received.size() - headEnd - 4 < request.Headers.value("content-length").toLongLong()) return std::nullopt;
  request.Body = received.mid(headEnd + 4);
  return request;
}

}  // namespace

HttpServer::HttpServer() {
  if (!_server.listen(QHostAddress::LocalHost)) throw Exception("Cannot listen: " + _server.errorString());
  QObject::connect(&_server, &QTcpServer::newConnection, [this] {
    while (QTcpSocket* socket = _server.nextPendingConnection()) serve(socket);
  });
}

QUrl HttpServer::Route(const QString& path, Handler handler) {
  _routes[path] = std::move(handler);
  return Address(path);
}

QUrl HttpServer::Route(const QString& path, HttpResponse response) {
  return Route(path, [response = std::move(response)](const HttpRequest&) { return response; });
}

QUrl HttpServer::Address(const QString& path) const {
  return QUrl("http://127.0.0.1:" + QString::number(_server.serverPort()) + path);
}

void HttpServer::serve(QTcpSocket* socket) {
  QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
  QObject::connect(socket, &QTcpSocket::readyRead, [this, socket, received = QByteArray()]() mutable {
    received += socket->readAll();
    if (const auto request = parse(received)) answer(socket, *request);
  });
}

void HttpServer::answer(QTcpSocket* socket, const HttpRequest& request) {
  _requests.push_back(request);
  const Handler handler = _routes.value(request.Url.path());
  HttpResponse response = handler ? handler(request) : HttpResponse{.Status = 404, .Body = "Not found"};
  if (!response.Headers.contains("Content-Length"))
    response.Headers["Content-Length"] = QByteArray::number(response.Body.size());

  QByteArray head = "HTTP/1.1 " + QByteArray::number(response.Status) + " Status\r\nConnection: close\r\n";
  for (const auto& [name, value] : response.Headers.asKeyValueRange()) head += name + ": " + value + "\r\n";
  socket->write(head + "\r\n");
  if (request.Method != "HEAD") socket->write(response.Body.left(response.SendOnly.value_or(response.Body.size())));
  if (response.Afterwards == HttpResponse::Then::Close) socket->disconnectFromHost();
}

}  // namespace Ivra::Testing
