#include "Ivra.CatalogPlugin/Map/MapContainer.h"

#include <QQuickWindow>
#include <QSGImageNode>

#include "Ivra.CatalogPlugin/Map/MapPin.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/NetworkStatus.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr double tileSide = 256;
constexpr int mostFetches = 4;
constexpr int mostLevelsUp = 6;
constexpr Milliseconds retryAfter = 30s;
constexpr Milliseconds restBeforeSharpening = 150ms;
constexpr double tapSlack = 12;
constexpr ulong glideWindowMs = 80;

}  // namespace

// Drawing

/// The tiles under one transform, which is all that a drag changes.
class MapContainer::Ground final : public QSGTransformNode {
 public:
  void Show(QQuickWindow& window, const std::map<TileId, QImage>& tiles, const MapCamera& camera, QSizeF size) {
    const int level = tiles.empty() ? 0 : tiles.rbegin()->first.Zoom;
    const double side = std::exp2(level);
    const QPointF middle = camera.Center * side;  // In tiles.
    const QPointF origin(std::floor(middle.x()), std::floor(middle.y()));
    for (auto it = _nodes.begin(); it != _nodes.end();)
      if (tiles.contains(it->first)) {
        ++it;
      } else {
        removeChildNode(it->second);
        delete it->second;
        it = _nodes.erase(it);
      }
    const bool isMoved = std::exchange(_origin, {level, origin}) != std::pair(level, origin);
    bool isNew = false;
    for (const auto& [tile, pixels] : tiles) {
      QSGImageNode*& node = _nodes[tile];
      if (node && !isMoved) continue;
      if (!node) {
        node = window.createImageNode();
        node->setTexture(window.createTextureFromImage(pixels));
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        isNew = true;
      }
      // Floats can't tell the pixels of a street apart, unless they count from near by.
      const double scale = std::exp2(level - tile.Zoom);
      const QPointF corner = QPointF(tile.X, tile.Y) * scale - origin;
      node->setRect(QRectF(corner * tileSide, QSizeF(tileSide, tileSide) * scale));
    }
    if (isNew) {  // Coarser ones lie below.
      for (const auto& [tile, node] : _nodes)
        if (node->parent()) removeChildNode(node);
      for (const auto& [tile, node] : _nodes) appendChildNode(node);
    }
    QMatrix4x4 matrix;
    matrix.translate(static_cast<float>(size.width() / 2), static_cast<float>(size.height() / 2));
    matrix.scale(static_cast<float>(std::exp2(camera.ZoomLevel - level)));
    const QPointF offset = (origin - middle) * tileSide;
    matrix.translate(static_cast<float>(offset.x()), static_cast<float>(offset.y()));
    setMatrix(matrix);
  }

 private:
  std::map<TileId, QSGImageNode*> _nodes;  // Children, which die with this.
  std::pair<int, QPointF> _origin{-1, {}};
};

QSGNode* MapContainer::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (!_viewModel || size().isEmpty()) {
    delete old;
    return nullptr;
  }
  auto* ground = old ? static_cast<Ground*>(old) : new Ground;
  ground->Show(*window(), _shown, _viewModel->Camera(), size());
  return ground;
}

void MapContainer::place(MapPin& pin) const {
  if (!_viewModel) return;
  const auto& camera = _viewModel->Camera();
  const QPointF place = (pin.Place - camera.Center) * WorldSize(camera.ZoomLevel) + QPointF(width(), height()) / 2;
  pin.setPosition(place - QPointF(pin.width() / 2, pin.height()));
}

void MapContainer::updatePolish() {
  for (QQuickItem* child : childItems())
    if (auto* pin = qobject_cast<MapPin*>(child)) place(*pin);
}

// Its life

MapContainer::MapContainer(QQuickItem* parent) : BoardInteractiveElement(parent), _tiles(TryResolve<TileService>()) {
  setFlag(ItemHasContents);
  setAcceptTouchEvents(true);
  setAcceptedMouseButtons(Qt::LeftButton);
  if (const auto network = TryResolve<Platform::INetworkStatus>())
    connect(network.get(), &Platform::INetworkStatus::NetworkStatusChanged, this, [this] {
      _failed.clear();
      planTiles();
    });
}

MapContainer::~MapContainer() {
  for (auto& [tile, fetching] : _fetching) fetching.Stop.request_stop();
}

void MapContainer::SetViewModel(MapViewModel* viewModel) {
  if (_viewModel == viewModel) return;
  if (_viewModel) _viewModel->disconnect(this);
  _viewModel = viewModel;
  if (viewModel) {
    connect(viewModel, &MapViewModel::cameraChanged, this, &MapContainer::follow);
    connect(viewModel, &MapViewModel::isFlyingChanged, this, &MapContainer::follow);
    viewModel->SetSize(size());
  }
  Q_EMIT viewModelChanged();
  follow();
}

void MapContainer::geometryChange(const QRectF& geometry, const QRectF& previous) {
  BoardInteractiveElement::geometryChange(geometry, previous);
  if (geometry.size() == previous.size()) return;
  if (_viewModel) _viewModel->SetSize(geometry.size());
  follow();
}

/// Nobody tells an item that an ancestor was scaled, so it looks as frames are drawn.
void MapContainer::itemChange(ItemChange change, const ItemChangeData& data) {
  BoardInteractiveElement::itemChange(change, data);
  if (change == ItemSceneChange && data.window)
    connect(data.window, &QQuickWindow::afterAnimating, this, [this, window = data.window] {
      if (window != this->window() || !isVisible() || density() == _plannedDensity || _rest.IsRunning()) return;
      _rest.Start(restBeforeSharpening, [this] { planTiles(); });
    });
  if (change == ItemChildAddedChange) {
    if (auto* pin = qobject_cast<MapPin*>(data.item)) {
      connect(pin, &MapPin::placeChanged, this, [this, pin] { place(*pin); });  // A panel may open there at once.
      connect(pin, &QQuickItem::heightChanged, this, &QQuickItem::polish);
      connect(pin, &QQuickItem::widthChanged, this, &QQuickItem::polish);
    }
    polish();
  }
  if (change == ItemVisibleHasChanged) planTiles();
}

void MapContainer::follow() {
  planTiles();
  polish();
  update();
}

// Tiles

double MapContainer::density() const {
  return QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() *
         (window() ? window()->effectiveDevicePixelRatio() : 1);
}

std::vector<TileId> MapContainer::tilesInView(double density) const {
  const auto& camera = _viewModel->Camera();
  const double sharp = std::round(camera.ZoomLevel + std::log2(std::max(0.1, density)) - 0.1);
  const int level = std::clamp(static_cast<int>(sharp), 0, _tiles->MaxZoom());
  const int last = (1 << level) - 1;
  const double side = std::exp2(level);
  const QPointF middle = camera.Center * side,
                half = QPointF(width(), height()) / 2 / WorldSize(camera.ZoomLevel) * side;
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

void MapContainer::planTiles() {
  if (!_viewModel || !_tiles || size().isEmpty() || !isVisible() || !_tiles->IsAvailable()) return;
  _plannedDensity = density();
  _wanted = tilesInView(_plannedDensity);

  std::map<TileId, QImage> shown;
  std::set<TileId> missing;
  _waiting.clear();
  for (const TileId& tile : _wanted) {
    const auto known = _shown.find(tile);
    if (const QImage pixels = known != _shown.end() ? known->second : _tiles->FindDecoded(tile); !pixels.isNull()) {
      shown[tile] = pixels;
      continue;
    }
    for (int up = 1; up <= std::min(tile.Zoom, mostLevelsUp); ++up) {
      const TileId coarser = tile.Above(up);
      const auto old = _shown.find(coarser);
      const QImage pixels = old != _shown.end() ? old->second : _tiles->FindDecoded(coarser);
      if (pixels.isNull()) continue;
      shown[coarser] = pixels;
      break;
    }
    int up = 0;  // Where the server has no finer ones, a coarser one will do.
    while (up < std::min(tile.Zoom, mostLevelsUp) && _refused.contains(tile.Above(up))) ++up;
    const TileId next = tile.Above(up);
    if (shown.contains(next) || _refused.contains(next) || !missing.insert(next).second) continue;
    if (!_failed.contains(next) && !_fetching.contains(next)) _waiting.push_back(next);
  }
  _shown = std::move(shown);
  for (auto& [tile, fetching] : _fetching)
    if (!missing.contains(tile)) fetching.Stop.request_stop();
  if (_viewModel->IsFlying()) _waiting.clear();
  _isPlanned = true;
  setFailed(std::ranges::any_of(missing, [this](const TileId& tile) { return _failed.contains(tile); }));
  fetchNext();
  update();
  Q_EMIT isReadyChanged();
}

void MapContainer::fetchNext() {
  while (!_waiting.empty() && std::ssize(_fetching) < mostFetches) {
    const TileId tile = _waiting.front();
    _waiting.pop_front();
    const std::stop_token token = _fetching[tile].Stop.get_token();
    Safe::Forget("Map tile", fetchAsync(tile, token));
  }
}

Task<> MapContainer::fetchAsync(TileId tile, std::stop_token token) {
  const QPointer<MapContainer> self(this);
  const auto tiles = _tiles;
  Task<TileService::Tile> task = tiles->GetTileAsync(tile, _viewModel && _viewModel->IsRenderOnly(), token);
  const auto failure = co_await FailureOf(task);
  if (!self) co_return;
  _fetching.erase(tile);
  if (!failure) {
    const TileService::Tile got = task.Result();
    if (got.IsRefused) _refused.insert(tile);
    if (got.Pixels.isNull() && !got.IsRefused) {
      _failed.insert(tile);
      retryLater();
    }
  }
  planTiles();
}

void MapContainer::retryLater() {
  if (_retry.IsRunning()) return;
  _retry.Start(retryAfter, [this] {
    _failed.clear();
    planTiles();
  });
}

void MapContainer::setFailed(bool hasFailed) {
  if (std::exchange(_hasFailed, hasFailed) != hasFailed) Q_EMIT hasFailedChanged();
}

/// Waits for no server: a picture shows what is there.
Task<> MapContainer::SharpenAsync() {
  const QPointer<MapContainer> self(this);
  if (!_viewModel || !_tiles || !_tiles->IsAvailable() || !isVisible()) co_return;
  for (const TileId tile : tilesInView(density())) {
    co_await FailureOf(_tiles->GetTileAsync(tile, /*onlyCached=*/true, {}));
    if (!self) co_return;
  }
  planTiles();
}

// Fingers

void MapContainer::touchEvent(QTouchEvent* event) {
  if (event->type() == QEvent::TouchCancel) return letGo();
  event->accept();
  const ulong time = event->timestamp();
  std::map<int, QPointF> moved;
  for (const QEventPoint& point : event->points()) {
    if (point.state() == QEventPoint::Pressed) press(point.id(), point.position(), time);
    if (point.state() == QEventPoint::Updated) moved[point.id()] = point.position();
  }
  if (!moved.empty()) move(moved, time);
  for (const QEventPoint& point : event->points())
    if (point.state() == QEventPoint::Released) release(point.id(), time);
}

void MapContainer::mousePressEvent(QMouseEvent* event) { press(-1, event->position(), event->timestamp()); }
void MapContainer::mouseMoveEvent(QMouseEvent* event) { move({{-1, event->position()}}, event->timestamp()); }
void MapContainer::mouseReleaseEvent(QMouseEvent* event) { release(-1, event->timestamp()); }

void MapContainer::wheelEvent(QWheelEvent* event) {
  constexpr double levelsPerNotch = 0.5;
  if (!_viewModel || !TakesInput()) return event->ignore();
  _viewModel->Zoom(event->angleDelta().y() / 120.0 * levelsPerNotch, event->position());
  event->accept();
}

void MapContainer::press(int finger, QPointF position, ulong time) {
  _isTap = _fingers.empty();
  _pressed = position;
  _fingers[finger] = position;
  _samples = {{time, position}};
  setKeepTouchGrab(true);
  setKeepMouseGrab(true);
  if (_viewModel) _viewModel->Pan({});  // Ends a glide.
}

void MapContainer::move(const std::map<int, QPointF>& moved, ulong time) {
  const auto measure = [this] {
    QPointF middle;
    for (const auto& [finger, position] : _fingers) middle += position / static_cast<double>(_fingers.size());
    double spread = 0;
    for (const auto& [finger, position] : _fingers) spread += QLineF(middle, position).length();
    return std::pair(middle, spread);
  };
  const auto [middle, spread] = measure();
  for (const auto& [finger, position] : moved)
    if (_fingers.contains(finger)) _fingers[finger] = position;
  const auto [newMiddle, newSpread] = measure();
  if (_isTap && QLineF(_pressed, newMiddle).length() < tapSlack) {
    for (const auto& [finger, position] : moved) _fingers[finger] = _pressed;
    return;
  }
  _isTap = false;
  if (!_viewModel) return;
  _viewModel->Pan(newMiddle - middle);
  if (_fingers.size() > 1 && spread > 1 && newSpread > 1) _viewModel->Zoom(std::log2(newSpread / spread), newMiddle);
  _samples.push_back({time, newMiddle});
  while (_samples.front().Time + glideWindowMs < time) _samples.pop_front();
}

void MapContainer::release(int finger, ulong time) {
  if (_fingers.erase(finger) == 0 || !_fingers.empty()) {
    _samples.clear();
    return;
  }
  if (std::exchange(_isTap, false)) return tap(_pressed);
  if (_samples.size() < 2 || !_viewModel || _samples.back().Time + glideWindowMs < time) return;
  const auto lasted = static_cast<double>(_samples.back().Time - _samples.front().Time);
  if (lasted > 0) _viewModel->Glide((_samples.back().Middle - _samples.front().Middle) * 1000 / lasted);
}

void MapContainer::letGo() {
  _fingers.clear();
  _samples.clear();
  _isTap = false;
}

/// While the map takes fingers its pins don't, or no drag could begin on them.
void MapContainer::tap(QPointF position) {
  const QList<QQuickItem*> children = childItems();
  for (auto it = children.rbegin(); it != children.rend(); ++it)
    if (auto* pin = qobject_cast<MapPin*>(*it); pin && pin->isVisible() && pin->isEnabled())
      if (pin->Covers(mapToItem(pin, position))) return pin->click();
}

}  // namespace Ivra::CatalogPlugin
