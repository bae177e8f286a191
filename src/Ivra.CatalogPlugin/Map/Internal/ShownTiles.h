#pragma once
#include <deque>
#include <set>

#include "Ivra.CatalogPlugin/Map/MapViewModel.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"

namespace Ivra::CatalogPlugin {

/// What a map looks at, and how.
struct MapView {
  MapCamera Camera;
  QSizeF Size;
  double Density = 1;       ///< Pixels of the screen for each of the map's.
  bool IsPassing = false;   ///< It needs no tile that isn't there.
  bool OnlyCached = false;  ///< It waits for no server.
};

/// The tiles to draw for a view: those that it needs, and coarser ones where some are missing. It fetches what is
/// missing, the middle first.
class ShownTiles {
 public:
  /// Without a service there are none.
  explicit ShownTiles(std::shared_ptr<TileService> service) : _service(std::move(service)) {}
  ShownTiles(const ShownTiles&) = delete;
  ~ShownTiles();

  void Show(const MapView& view);
  /// Nobody looks: nothing more is fetched until the next view.
  void Rest() { _view.reset(); }
  /// Asks anew for what could not be had.
  void Retry();
  /// Reads what the cache holds for the view, and waits for no server.
  Task<> SharpenAsync();

  /// Coarser ones come first.
  const std::map<TileId, QImage>& Pictures() const { return _shown; }
  /// No tile could be had lately.
  bool HasFailed() const { return _hasFailed; }
  /// All that it can show now is there.
  bool IsReady() const { return _isPlanned && _waiting.empty() && _fetching.empty(); }

  Event<> Changed;

 private:
  std::vector<TileId> tilesInView() const;
  void plan();
  void fetchNext();
  Task<> fetchAsync(TileId tile, std::stop_token token);

  const std::shared_ptr<TileService> _service;
  std::optional<MapView> _view;
  std::deque<TileId> _waiting;  // To be fetched.
  std::map<TileId, std::stop_source> _fetching;
  std::set<TileId> _refused;
  std::set<TileId> _failed;  // Until the next try.
  std::map<TileId, QImage> _shown;
  bool _isPlanned = false;
  bool _hasFailed = false;
  Timer _retry;
  std::stop_source _end;
};

}  // namespace Ivra::CatalogPlugin
