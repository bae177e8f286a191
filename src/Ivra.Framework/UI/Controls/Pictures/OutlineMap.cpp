#include "Ivra.Framework/UI/Controls/Pictures/OutlineMap.h"

#include <QPainter>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/UI/Controls/Pictures/Internal/FrameRounds.h"
#include "Ivra.Framework/UI/Controls/Pictures/Internal/PictureNode.h"

namespace Ivra::Framework::UI {
namespace {

constexpr Milliseconds restBeforeSharpening = 150ms;
constexpr double thickestPixels = 3;  // Of what marks a selected area, or the keyboard's.

/// All that a picture of the map needs, away from the home thread.
struct Drawing {
  struct Shape {
    QPainterPath Outline;
    QColor Fill;
    bool IsPressed = false;
    bool IsSelected = false;
    bool HasFocus = false;
  };

  QSize Pixels;
  QTransform ToPixels;  // From the outlines' units.
  QRect Dirty;
  QColor StrokeColor;
  double StrokeThickness = 0;
  std::vector<Shape> Shapes;
};

/// Draws the dirty part of `pixels`, which keep the rest.
QImage draw(QImage pixels, const Drawing& drawing) {
  QPainter painter(&pixels);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setClipRect(drawing.Dirty);
  painter.setCompositionMode(QPainter::CompositionMode_Source);
  painter.fillRect(drawing.Dirty, Qt::transparent);
  painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
  painter.setTransform(drawing.ToPixels);

  for (const Drawing::Shape& shape : drawing.Shapes) {
    painter.fillPath(shape.Outline, shape.Fill);
    if (shape.IsPressed) painter.fillPath(shape.Outline, QColor(255, 255, 255, 40));
  }
  const auto stroke = [&](const Drawing::Shape& shape, const QColor& color, double thickness) {
    painter.strokePath(shape.Outline, QPen(color, thickness, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  };
  for (const Drawing::Shape& shape : drawing.Shapes)
    if (drawing.StrokeThickness > 0) stroke(shape, drawing.StrokeColor, drawing.StrokeThickness);
  const double pixel = 1 / std::max(drawing.ToPixels.m11(), 1e-9);
  const double thick = std::max(thickestPixels * pixel, 2 * drawing.StrokeThickness);
  for (const Drawing::Shape& shape : drawing.Shapes) {
    if (shape.HasFocus) stroke(shape, Qt::black, thick + 4 * pixel);
    if (shape.HasFocus || shape.IsSelected) stroke(shape, drawing.StrokeColor, thick);
  }
  return pixels;
}

QImage blank(QSize size) {
  QImage pixels(size, QImage::Format_ARGB32_Premultiplied);
  pixels.fill(Qt::transparent);
  return pixels;
}

}  // namespace

OutlineMap::OutlineMap(QQuickItem* parent) {
  setParent(parent);
  setParentItem(parent);  // Only now does `itemChange` hear of the window.
  setFlag(ItemHasContents);
  setClip(true);  // What is not drawn takes no touches.
  connect(this, &OutlineMap::placementChanged, this, [this] {
    _isPlaced = false;
    polish();
  });
  connect(this, &OutlineMap::strokeChanged, this, &OutlineMap::placementChanged);
}

std::vector<OutlineArea*> OutlineMap::areas() const {
  std::vector<OutlineArea*> areas;
  for (QQuickItem* child : childItems())
    if (auto* area = qobject_cast<OutlineArea*>(child)) areas.push_back(area);
  return areas;
}

void OutlineMap::markDirty(QRectF part) {
  _dirty |= part;
  polish();
}

void OutlineMap::updatePolish() {
  if (!std::exchange(_isPlaced, true)) {
    // An outline may run along the box's edge: half of the thickest stroke lies outside.
    const QSizeF needed = _box.grownBy(QMarginsF() + _strokeThickness);
    const QSizeF room = size().shrunkBy(QMarginsF() + thickestPixels).expandedTo({0, 0});
    const double scale = _box.isEmpty() ? 0 : std::min(room.width() / needed.width(), room.height() / needed.height());
    _placement =
        QTransform::fromScale(scale, scale) *
        QTransform::fromTranslate((width() - scale * _box.width()) / 2, (height() - scale * _box.height()) / 2);
    for (OutlineArea* area : areas()) area->Place(_placement);
    _dirty = boundingRect();
  }
  if (_dirty.isEmpty() || _isDrawing) return;
  _drawing = drawAsync();
  Safe::Forget(_drawing);
}

// The item may die at any await, which stops the run.
Task<> OutlineMap::drawAsync() {
  const std::stop_token life = _life.Restart();
  _isDrawing = true;
  while (!_dirty.isEmpty() && !wantedPixels().isEmpty()) {
    const QSize size = wantedPixels();
    const double density = size.width() / width();
    if (_pixels.size() != size) _dirty = boundingRect();

    Drawing drawing{.Pixels = size,
                    .ToPixels = _placement * QTransform::fromScale(density, density),
                    .StrokeColor = _strokeColor,
                    .StrokeThickness = _strokeThickness};
    const double margin = _strokeThickness * _placement.m11() + 2 * thickestPixels + 2;
    const QRectF dirty = std::exchange(_dirty, {}).marginsAdded(QMarginsF() + margin);
    drawing.Dirty = QTransform::fromScale(density, density).mapRect(dirty).toAlignedRect() & QRect({}, size);
    for (const OutlineArea* area : areas()) {
      const QRectF place(area->position(), area->size());
      if (area->isVisible() && dirty.intersects(place.marginsAdded(QMarginsF() + margin)))
        drawing.Shapes.push_back(
            {area->Path(), area->Fill(), area->IsPressed(), area->IsSelected(), area->hasActiveFocus()});
    }
    QImage before = _pixels.size() == size ? _pixels : QImage();
    const Task<QImage> after =
        RunInBackground([before, drawing] { return draw(before.isNull() ? blank(drawing.Pixels) : before, drawing); });
    const std::exception_ptr failure = co_await FailureOf(after);
    if (life.stop_requested()) co_return;
    if (failure) {
      _isDrawing = false;
      std::rethrow_exception(failure);
    }
    _pixels = after.Result();
    update();
  }
  _isDrawing = false;
}

QSize OutlineMap::wantedPixels() const {
  const double density =
      QLineF(mapToScene({0, 0}), mapToScene({1, 0})).length() * (window() ? window()->effectiveDevicePixelRatio() : 1);
  const double largest = PictureCache::LongestSide / std::max({width(), height(), 1.0});
  return (size() * std::min(density, largest)).toSize();
}

/// A little off is sharp enough: turning an item changes its measured size by rounding.
bool OutlineMap::isSharp() const {
  const double wanted = wantedPixels().width(), has = _pixels.width();
  return wanted <= 1.01 * has && has <= 2 * wanted;
}

// Nobody tells an item that an ancestor was scaled, so it looks as frames are drawn.
void OutlineMap::watchSharpness() {
  if (_pixels.isNull() || !isVisible()) return;
  const QSize wanted = wantedPixels();
  const bool isAtRest = std::exchange(_lastWanted, wanted) == wanted;
  if (isSharp()) return _rest.Stop();
  if (isAtRest && _rest.IsRunning()) return;
  _rest.Start(restBeforeSharpening, [this] { markDirty(boundingRect()); });
}

Task<> OutlineMap::SharpenAsync() {
  if (!isSharp()) markDirty(boundingRect());
  ensurePolished();
  return _drawing;
}

QSGNode* OutlineMap::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (_pixels.isNull() || size().isEmpty()) {
    delete old;
    return nullptr;
  }
  auto* node = old ? static_cast<PictureNode*>(old) : new PictureNode;
  node->Show(*window(), _pixels, boundingRect(), boundingRect(), 0);
  return node;
}

void OutlineMap::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) Q_EMIT placementChanged();
}

void OutlineMap::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemSceneChange) {
    _frames.Reset();
    if (data.window) _frames = FrameRounds::Join(*data.window, [this] { watchSharpness(); });
  }
  const auto markPlaceOf = [this](const QQuickItem* child) { markDirty({child->position(), child->size()}); };
  if (change == ItemChildRemovedChange) {
    data.item->disconnect(this);
    markPlaceOf(data.item);
  }
  auto* area = change == ItemChildAddedChange ? qobject_cast<OutlineArea*>(data.item) : nullptr;
  if (!area) return;
  connect(area, &OutlineArea::outlineChanged, this, &OutlineMap::placementChanged);
  connect(area, &OutlineArea::lookChanged, this, [=] { markPlaceOf(area); });
  connect(area, &OutlineArea::visibleChanged, this, [=] { markPlaceOf(area); });
  Q_EMIT placementChanged();
}

}  // namespace Ivra::Framework::UI
