#pragma once
#include <QCache>
#include <QImage>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::CatalogPlugin {

class TileClient;

/// One square of the street map. At level 0 it is the whole world; each level cuts every tile into four.
struct TileId {
  int Zoom = 0;
  int X = 0;
  int Y = 0;  // Southwards.

  /// The tile that is so many levels up, and holds this one.
  TileId Above(int levels) const { return {Zoom - levels, X >> levels, Y >> levels}; }
  auto operator<=>(const TileId&) const = default;
};
inline size_t qHash(const TileId& tile, size_t seed = 0) { return qHashMulti(seed, tile.Zoom, tile.X, tile.Y); }

/// The street map of the server that the settings name, for all maps together.
class TileService final : public Sdk::IPluginCache {
 public:
  TileService();
  ~TileService();

  /// Whether the settings name a server. Only http and https count.
  bool IsAvailable() const;
  QString Attribution() const;
  int MaxZoom() const;

  struct Tile {
    /// Null where there is none now.
    QImage Pixels;
    /// The server refuses it for good: don't ask again.
    bool IsRefused = false;
  };
  /// Fails only as cancelled. With `onlyCached` it waits for no server.
  Task<Tile> GetTileAsync(TileId tile, bool onlyCached, std::stop_token token);
  /// Null unless it was used lately.
  QImage FindDecoded(TileId tile) const;

  Task<> ClearCacheAsync(ItemProgressInfo progress) override;

 private:
  template <class T>
  static T get(const Sdk::Setting<T>& setting);
  static QUrl addressOf(TileId tile);
  TileClient& client();
  Task<> pauseAsync(int status, QByteArray retryAfter);

  std::unique_ptr<TileClient> _client;  // Made at first use.
  QCache<TileId, QImage> _decoded;
  std::optional<Task<>> _pause;  // That the server asked for.
  mutable QString _refusedAddress;
};

}  // namespace Ivra::CatalogPlugin
