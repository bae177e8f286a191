/*
 * Decides which tiles a view needs, shows what is already decoded and fetches the rest. A new
 * view, a retry and the end of a fetch all lead to plan(), which rebuilds the pictures and the
 * queue from scratch. A few fetches run at once; when one ends, it frees its place and plans
 * again. After Rest() there is no view, so plan() does nothing.
 */
#include "Ivra.CatalogPlugin/Map/Internal/ShownTiles.h"

#include <QLineF>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr int mostFetches = 4;
constexpr int mostLevelsUp = 6;
constexpr Milliseconds retryAfter = 30s;

}  // namespace

ShownTiles::~ShownTiles() {
  // This goes first: a fetch that resumes while the others are being stopped sees it, and leaves
  // the members alone.
  _end.request_stop();
  for (auto& [tile, fetching] : _fetching) fetching.request_stop();
}

void ShownTiles::Show(const MapView& view) {
  _view = view;
  plan();
}

void ShownTiles::Retry() {
  _failed.clear();
  plan();
}

std::vector<TileId> ShownTiles::tilesInView() const {
  const MapCamera& camera = _view->Camera;
  // The 0.1 delays the finer level: at density 1, zoom 10.55 gives level 10 and 10.65 gives 11.
  // Density 2 adds one level.
  const double sharp = std::round(camera.ZoomLevel + std::log2(std::max(0.1, _view->Density)) - 0.1);
  const int level = std::clamp(static_cast<int>(sharp), 0, _service->MaxZoom());
  const int last = (1 << level) - 1;
  const double side = std::exp2(level);
  const QPointF middle = camera.Center * side,
                half = QPointF(_view->Size.width(), _view->Size.height()) / 2 / WorldSize(camera.ZoomLevel) * side;
  const auto bound = [&](double place) { return std::clamp(static_cast<int>(std::floor(place)), 0, last); };

  std::vector<TileId> tiles;
  for (int y = bound(middle.y() - half.y()); y <= bound(middle.y() + half.y()); ++y)
    for (int x = bound(middle.x() - half.x()); x <= bound(middle.x() + half.x()); ++x) tiles.push_back({level, x, y});
  const auto distance = [&](const TileId& tile) {
    return QLineF(middle, QPointF(tile.X + 0.5, tile.Y + 0.5)).length();
  };
  std::ranges::sort(tiles, {}, distance);
  return tiles;
}

void ShownTiles::plan() {
  if (!_view || !_service || !_service->IsAvailable()) return;
  const auto find = [this](const TileId& tile) {
    const auto known = _shown.find(tile);
    return known != _shown.end() ? known->second : _service->FindDecoded(tile);
  };
  std::map<TileId, QImage> shown;
  std::set<TileId> missing;
  _waiting.clear();
  for (const TileId& tile : tilesInView()) {
    const int mostUp = std::min(tile.Zoom, mostLevelsUp);
    QImage pixels = find(tile);
    if (!pixels.isNull()) {
      shown[tile] = pixels;
      continue;
    }
    // Until the tile comes, its nearest decoded ancestor stands in.
    for (int up = 1; up <= mostUp && pixels.isNull(); ++up)
      if (pixels = find(tile.Above(up)); !pixels.isNull()) shown[tile.Above(up)] = pixels;
    int up = 0;  // Where the server has no finer ones, a coarser one will do.
    while (up < mostUp && _refused.contains(tile.Above(up))) ++up;
    const TileId next = tile.Above(up);
    // Neighbours may share a coarser tile; the insertion keeps it from being queued twice.
    if (shown.contains(next) || _refused.contains(next) || !missing.insert(next).second) continue;
    if (!_failed.contains(next) && !_fetching.contains(next)) _waiting.push_back(next);
  }
  _shown = std::move(shown);
  for (auto& [tile, fetching] : _fetching)
    if (!missing.contains(tile)) fetching.request_stop();
  // A passing view starts no fetch, though running ones that it still needs go on.
  if (_view->IsPassing) _waiting.clear();
  _isPlanned = true;
  _hasFailed = std::ranges::any_of(missing, [this](const TileId& tile) { return _failed.contains(tile); });
  fetchNext();
  Changed.Raise();
}

void ShownTiles::fetchNext() {
  while (!_waiting.empty() && std::ssize(_fetching) < mostFetches) {
    const TileId tile = _waiting.front();
    _waiting.pop_front();
    // Indexing makes the entry before the fetch begins, so that it counts towards the limit from
    // the start.
    Safe::Forget("Map tile", fetchAsync(tile, _fetching[tile].get_token()));
  }
}

Task<> ShownTiles::fetchAsync(TileId tile, std::stop_token token) {
  const std::stop_token end = _end.get_token();
  const Task<TileService::Tile> task = _service->GetTileAsync(tile, _view->OnlyCached, token);
  const auto failure = co_await FailureOf(task);
  if (end.stop_requested()) co_return;
  _fetching.erase(tile);
  // The pixels aren't kept here: plan() gets them from the service with FindDecoded(). A fetch
  // that was cancelled or threw doesn't count as failed, and may be queued again.
  if (!failure) {
    const TileService::Tile got = task.Result();
    if (got.IsRefused) _refused.insert(tile);
    if (got.Pixels.isNull() && !got.IsRefused) {
      _failed.insert(tile);
      // A running timer is left alone, so that later failures don't put off the retry.
      if (!_retry.IsRunning()) _retry.Start(retryAfter, [this] { Retry(); });
    }
  }
  plan();
}

Task<> ShownTiles::SharpenAsync() {
  const std::stop_token end = _end.get_token();
  if (!_view || !_service || !_service->IsAvailable()) co_return;
  for (const TileId& tile : tilesInView()) {
    co_await FailureOf(_service->GetTileAsync(tile, /*onlyCached=*/true, {}));
    if (end.stop_requested()) co_return;
  }
  plan();
}

}  // namespace Ivra::CatalogPlugin
