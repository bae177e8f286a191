#include "Ivra.Framework/UI/Controls/Board/ItemLayer.h"

#include <QPolygonF>
#include <QQuickWindow>

#include "Ivra.Framework/UI/Controls/Board/FlatTransform.h"
#include "Ivra.Framework/UI/Controls/Board/ItemView.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Framework::UI {
namespace {

constexpr double gap = 8;
constexpr double aboveAll = 1000;

int cornersIn(const QPolygonF& area, const QRectF& panel) {
  const auto isInside = [&](QPointF corner) { return area.containsPoint(corner, Qt::OddEvenFill); };
  return isInside(panel.topLeft()) + isInside(panel.topRight()) + isInside(panel.bottomLeft()) +
         isInside(panel.bottomRight());
}

QRectF movedInto(const QRectF& room, QRectF panel) {
  panel.moveLeft(std::clamp(panel.left(), room.left(), std::max(room.left(), room.right() - panel.width())));
  panel.moveTop(std::clamp(panel.top(), room.top(), std::max(room.top(), room.bottom() - panel.height())));
  return panel;
}

}  // namespace

ItemLayer::ItemLayer(QQuickItem* parent) : QQuickItem(parent), _follower(new FlatTransform(*this)) {
  setVisible(false);
  setZ(aboveAll);
  connect(this, &ItemLayer::wishesChanged, this, &ItemLayer::place);
}

ItemLayer::~ItemLayer() = default;

void ItemLayer::open() {
  if (_isOpen) return;
  if (!_owner) _owner = parentItem();
  if (!_owner || !_owner->window()) return;
  _view = FindParent<ItemView>(_owner);
  if (!_view) _view = _owner->window()->contentItem();
  for (QQuickItem* other : _view->childItems())
    if (auto* layer = qobject_cast<ItemLayer*>(other); layer && !layer->isAncestorOf(_owner)) layer->close();

  setParentItem(_view);
  _isOpen = true;
  follow();
  place();
  setVisible(true);
  _frames = connect(_owner->window(), &QQuickWindow::afterAnimating, this, &ItemLayer::follow);
  Q_EMIT isOpenChanged();
}

void ItemLayer::close() {
  if (!std::exchange(_isOpen, false)) return;
  disconnect(_frames);
  setVisible(false);
  if (_owner) setParentItem(_owner);
  Q_EMIT isOpenChanged();
}

void ItemLayer::follow() {
  if (!_owner || !_view || !isOwnerInSight()) return close();
  const bool hasGrown = size() != _owner->size();
  setSize(_owner->size());
  if (_follower->Set(_owner->itemTransform(_view, nullptr)) || hasGrown) place();
}

/// A list may have scrolled it away, and a page may have turned.
bool ItemLayer::isOwnerInSight() const {
  if (!_owner->isVisible() || !window() || _owner->window() != window()) return false;
  const QPointF centre = _owner->boundingRect().center();
  for (QQuickItem* around = _owner->parentItem(); around && around != _view; around = around->parentItem())
    if (around->clip() && !around->contains(around->mapFromItem(_owner, centre))) return false;
  return true;
}

void ItemLayer::place() {
  if (!_isOpen || !_view) return;
  const QQuickItem* frame = _staysInItem ? _view.data() : window()->contentItem();
  QPolygonF seen;
  const QRectF bounds = frame->boundingRect();
  for (const QPointF corner : {bounds.topLeft(), bounds.topRight(), bounds.bottomRight(), bounds.bottomLeft()})
    seen.append(mapFromItem(frame, corner));
  const QRectF room = seen.boundingRect() - (QMarginsF() + gap);

  QSizeF size = _wantedSize;
  const double below = room.bottom() - height() - gap, above = -gap - room.top();
  if (_staysInItem) {
    size = size.boundedTo(room.size());
    if (const double beside = std::max(below, above); beside >= _leastHeight)
      size.setHeight(std::min(size.height(), beside));
  }

  QRectF best;
  int mostCorners = -1;
  for (const double y : {height() + gap, -gap - size.height()})
    for (const double x : {0.0, width() - size.width()}) {
      const QRectF panel({x, y}, size);
      const int corners = cornersIn(seen, panel);
      if (corners <= mostCorners) continue;
      best = panel;
      mostCorners = corners;
    }
  if (_staysInItem) best = movedInto(room, best);
  if (std::exchange(_panel, best) != best) Q_EMIT panelChanged();
}

}  // namespace Ivra::Framework::UI
