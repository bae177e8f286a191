#include "Support/TileServer.h"

#include <QBuffer>
#include <QImage>

namespace Ivra::Testing {

TileServer::TileServer(HttpServer& server, int lastLevel) : _lastLevel(lastLevel) {
  _address = server.Route("/tiles/*", [this](const HttpRequest& request) { return answer(request); }).toString() +
             "{z}/{x}/{y}.png?key=secret";
}

QRgb TileServer::ColorOf(int zoom, int x, int y) { return qRgb(zoom * 12, x * 37 % 251, y * 59 % 241); }

HttpResponse TileServer::answer(const HttpRequest& request) {
  if (Next) return *std::exchange(Next, std::nullopt);
  if (request.Url.query() != "key=secret" || request.Headers["user-agent"].startsWith("Mozilla"))
    return {.Status = 403};
  const QStringList parts = request.Url.path().chopped(4).split("/").last(3);
  const int zoom = parts[0].toInt(), x = parts[1].toInt(), y = parts[2].toInt();
  if (zoom > _lastLevel) return {.Status = 404};
  const QByteArray tag = '"' + parts.join('-').toLatin1() + '"';
  const HttpHeaders headers{{"ETag", tag}, {"Cache-Control", "max-age=3600"}, {"Content-Type", "image/png"}};
  if (request.Headers["if-none-match"] == tag) {
    ++Confirmed;
    return {.Status = 304, .Headers = headers};
  }
  ++Sent;
  QImage tile(256, 256, QImage::Format_RGB32);
  tile.fill(ColorOf(zoom, x, y));
  QBuffer png;
  tile.save(&png, "PNG");
  return {.Body = png.data(), .Headers = headers};
}

}  // namespace Ivra::Testing
