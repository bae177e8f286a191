#pragma once
#include "Support/HttpServer.h"

namespace Ivra::Testing {

/// A server of map tiles as fair ones are: it tells how long tiles may be kept, knows them again by their ETag, and
/// refuses who doesn't say who they are. The colour of each tile tells which one it is.
class TileServer {
 public:
  /// Levels beyond the last are not found.
  explicit TileServer(HttpServer& server, int lastLevel = 19);

  /// For the setting "kova.map.tiles", with a key.
  QString Address() const { return _address; }
  static QRgb ColorOf(int zoom, int x, int y);

  /// Answers the next request in place of the tile.
  std::optional<HttpResponse> Next;
  /// How many tiles were sent whole, and how often a client's copy was still good.
  int Sent = 0;
  int Confirmed = 0;

 private:
  HttpResponse answer(const HttpRequest& request);

  int _lastLevel;
  QString _address;
};

}  // namespace Ivra::Testing
