/*
 * Draws the street map through the scene graph, keeps pins over their places, and turns touch,
 * mouse and wheel input into calls on the view model. Input does not move the picture itself: it
 * changes the model's camera, whose signal runs `follow`, and that plans tiles, has the pins
 * placed before the next frame and asks for a repaint. `updatePaintNode` draws the pictures that
 * `_tiles` holds at that moment, so tiles that come later ask for another repaint through
 * `Changed`.
 */
#include "Ivra.CatalogPlugin/Map/MapContainer.h"

#include <QQuickWindow>
#include <QSGImageNode>

#include "Ivra.CatalogPlugin/Map/MapPin.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/NetworkStatus.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr double tileSide = 256;
constexpr Milliseconds restBeforeSharpening = 150ms;

}  // namespace

// Drawing

/// The tiles under one transform, which is all that a drag changes.
class MapContainer::Ground final : public QSGTransformNode {
 public:
  // Measures everything in tiles of the level of the last key, so it relies on `TileId` sorting by
  // zoom first.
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
    // Rects count from the tile under the camera's centre. While the centre stays within that tile
    // they stay as they are; a new tile or level lays every node out again.
    const bool isMoved = std::exchange(_origin, {level, origin}) != std::pair(level, origin);
    bool isNew = false;
    for (const auto& [tile, pixels] : tiles) {
      QSGImageNode*& node = _nodes[tile];
      if (node && !isMoved) continue;
      if (!node) {
        node = window.createImageNode();
        node->setTexture(window.createTextureFromImage(pixels));
        // The node deletes its texture, so dropping a node above frees both.
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        isNew = true;
      }
      // Floats can't tell the pixels of a street apart, unless they count from near by.
      const double scale = std::exp2(level - tile.Zoom);
      // A tile with X 5 at zoom 12, drawn at level 14 with the origin at 21, has the scale 4: its
      // left edge is at 5 * 4 - 21 = -1 tile, or -256, and its side is 1024.
      const QPointF corner = QPointF(tile.X, tile.Y) * scale - origin;
      node->setRect(QRectF(corner * tileSide, QSizeF(tileSide, tileSide) * scale));
    }
    if (isNew) {  // Coarser ones lie below.
      for (const auto& [tile, node] : _nodes)
        if (node->parent()) removeChildNode(node);
      // Children are painted in their order, so a new node can't just be added at the end; all are
      // put back in the order of the map.
      for (const auto& [tile, node] : _nodes) appendChildNode(node);
    }
    QMatrix4x4 matrix;
    matrix.translate(static_cast<float>(size.width() / 2), static_cast<float>(size.height() / 2));
    matrix.scale(static_cast<float>(std::exp2(camera.ZoomLevel - level)));
    const QPointF offset = (origin - middle) * tileSide;
    // The matrix applies its steps to a point in reverse: this shift first, then the scale, then
    // the move to the item's middle. With the camera at tile 21.25 and the origin at 21 the shift
    // is -64, which brings the camera's centre to zero before it is scaled.
    matrix.translate(static_cast<float>(offset.x()), static_cast<float>(offset.y()));
    setMatrix(matrix);
  }

 private:
  std::map<TileId, QSGImageNode*> _nodes;  // Children, which die with this.
  std::pair<int, QPointF> _origin{-1, {}};
};

// Runs on the render thread while the GUI thread waits, which is why it may read the model and the
// tiles without a lock. The old node belongs to this method, so it has to be deleted where null is
// returned.
QSGNode* MapContainer::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (!_viewModel || size().isEmpty()) {
    delete old;
    return nullptr;
  }
  auto* ground = old ? static_cast<Ground*>(old) : new Ground;
  ground->Show(*window(), _tiles.Pictures(), _viewModel->Camera(), size());
  return ground;
}

void MapContainer::place(MapPin& pin) const {
  if (!_viewModel) return;
  const auto& camera = _viewModel->Camera();
  // Places run from 0 to 1 across the world. Where that is 1024 pixels wide, a pin 0.1 to the
  // right of the camera's centre stands 102.4 pixels right of the item's middle.
  const QPointF place = (pin.Place - camera.Center) * WorldSize(camera.ZoomLevel) + QPointF(width(), height()) / 2;
  pin.setPosition(place - QPointF(pin.width() / 2, pin.height()));
}

// Qt calls this once before a frame, however often `polish` was asked for, so many changes of pins
// cost one pass.
void MapContainer::updatePolish() {
  for (QQuickItem* child : childItems())
    if (auto* pin = qobject_cast<MapPin*>(child)) place(*pin);
}

// Its life

MapContainer::MapContainer(QQuickItem* parent)
    : BoardInteractiveElement(parent), _service(TryResolve<TileService>()), _tiles(_service) {
  // Without this flag Qt does not call `updatePaintNode`.
  setFlag(ItemHasContents);
  setAcceptTouchEvents(true);
  setAcceptedMouseButtons(Qt::LeftButton);
  if (const auto network = TryResolve<Platform::INetworkStatus>())
    connect(network.get(), &Platform::INetworkStatus::NetworkStatusChanged, this, [this] { _tiles.Retry(); });
  _following = _tiles.Changed.Subscribe([this] {
    update();
    Q_EMIT tilesChanged();
  });
}

void MapContainer::SetViewModel(MapViewModel* viewModel) {
  if (_viewModel == viewModel) return;
  // The former model may live on, and its camera must no longer move this map.
  if (_viewModel) _viewModel->disconnect(this);
  _viewModel = viewModel;
  if (viewModel) {
    connect(viewModel, &MapViewModel::cameraChanged, this, &MapContainer::follow);
    connect(viewModel, &MapViewModel::isFlyingChanged, this, &MapContainer::follow);
    // The model needs the size to bound its camera, so it gets it before `follow` plans any tiles.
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
      // A connection to a former window stays, hence the comparison. A running timer isn't started
      // again, so a long scaling plans anew now and then instead of at each frame.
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
  // A step of one unit, measured in the scene, holds the scales of all ancestors. At a scale of
  // 0.5 on a screen with 2 device pixels per unit the density is 1.
  return QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() *
         (window() ? window()->effectiveDevicePixelRatio() : 1);
}

void MapContainer::planTiles() {
  if (!_viewModel || size().isEmpty() || !isVisible()) return _tiles.Rest();
  _plannedDensity = density();
  _tiles.Show({.Camera = _viewModel->Camera(),
               .Size = size(),
               .Density = _plannedDensity,
               .IsPassing = _viewModel->IsFlying(),
               .OnlyCached = _viewModel->IsRenderOnly()});
}

Task<> MapContainer::SharpenAsync() {
  // Plans first, so that the sharpening is for the present camera and scale, not for those of the
  // last plan.
  planTiles();
  return _tiles.SharpenAsync();
}

// Fingers

void MapContainer::touchEvent(QTouchEvent* event) {
  if (event->type() == QEvent::TouchCancel) return _fingers.LetGo();
  event->accept();
  const ulong time = event->timestamp();
  // Fingers that moved in one event are handed on together, so a pinch is one motion. Presses come
  // before it and releases after it, so that a finger is known while it moves.
  std::map<int, QPointF> moved;
  for (const QEventPoint& point : event->points()) {
    if (point.state() == QEventPoint::Pressed) press(point.id(), point.position(), time);
    if (point.state() == QEventPoint::Updated) moved[point.id()] = point.position();
  }
  if (!moved.empty()) move(moved, time);
  for (const QEventPoint& point : event->points())
    if (point.state() == QEventPoint::Released) release(point.id(), time);
}

// The mouse is a finger with the number -1 and takes the same path as touches.
void MapContainer::mousePressEvent(QMouseEvent* event) { press(-1, event->position(), event->timestamp()); }
void MapContainer::mouseMoveEvent(QMouseEvent* event) { move({{-1, event->position()}}, event->timestamp()); }
void MapContainer::mouseReleaseEvent(QMouseEvent* event) { release(-1, event->timestamp()); }

void MapContainer::wheelEvent(QWheelEvent* event) {
  constexpr double levelsPerNotch = 0.5;
  // An ignored wheel event goes on to the items below, which may scroll.
  if (!_viewModel || !TakesInput()) return event->ignore();
  // One notch of a usual wheel is 120, which gives half a level, so two notches double the scale.
  _viewModel->Zoom(event->angleDelta().y() / 120.0 * levelsPerNotch, event->position());
  event->accept();
}

void MapContainer::press(int finger, QPointF position, ulong time) {
  _fingers.Press(finger, position, time);
  // Keeps an ancestor that scrolls from taking over the drag halfway.
  setKeepTouchGrab(true);
  setKeepMouseGrab(true);
  if (_viewModel) _viewModel->Pan({});  // Ends a glide.
}

void MapContainer::move(const std::map<int, QPointF>& moved, ulong time) {
  const auto motion = _fingers.Move(moved, time);
  if (!motion || !_viewModel) return;
  _viewModel->Pan(motion->Pan);
  if (motion->Levels != 0) _viewModel->Zoom(motion->Levels, motion->Middle);
}

void MapContainer::release(int finger, ulong time) {
  const MapFingers::Parting parting = _fingers.Release(finger, time);
  if (parting.Tap) tap(*parting.Tap);
  if (parting.Glide && _viewModel) _viewModel->Glide(*parting.Glide);
}

/// While the map takes fingers its pins don't, or no drag could begin on them.
void MapContainer::tap(QPointF position) {
  // Later children are drawn over earlier ones of the same z, so going backwards lets the upper of
  // two overlapping pins have the tap.
  const QList<QQuickItem*> children = childItems();
  for (auto it = children.rbegin(); it != children.rend(); ++it)
    if (auto* pin = qobject_cast<MapPin*>(*it); pin && pin->isVisible() && pin->isEnabled())
      if (pin->Covers(mapToItem(pin, position))) return pin->click();
}

}  // namespace Ivra::CatalogPlugin
