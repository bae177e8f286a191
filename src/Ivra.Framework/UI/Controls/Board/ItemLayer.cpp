#include "Ivra.Framework/UI/Controls/Board/ItemLayer.h"

#include <private/qquickitem_p.h>

#include <QQuickWindow>
#include <span>

#include "Ivra.Framework/UI/Controls/Board/FlatTransform.h"
#include "Ivra.Framework/UI/Controls/Board/ItemView.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Framework::UI {
namespace {

constexpr double gap = 8;
constexpr double aboveAll = 1000;

/// A rectangle that a panel has to lie in, and the way there from the panel's coordinates.
struct Frame {
  QRectF Room;
  QTransform ToRoom;

  /// What has to be added to the panel's position.
  QPointF WayIn(const QRectF& panel) const {
    const QRectF seen = ToRoom.mapRect(panel);
    const auto inside = [](double start, double length, double from, double to) {
      return std::clamp(start, from, std::max(from, to - length));
    };
    const QPointF place(inside(seen.left(), seen.width(), Room.left(), Room.right()),
                        inside(seen.top(), seen.height(), Room.top(), Room.bottom()));
    const QTransform back = ToRoom.inverted();
    return back.map(place) - back.map(seen.topLeft());
  }

  /// How high a panel of that width may be, however it is turned.
  double MostHeight(double width) const {
    const QPointF across = ToRoom.map(QPointF(width, 0)) - ToRoom.map(QPointF());
    const QPointF down = ToRoom.map(QPointF(0, 1)) - ToRoom.map(QPointF());
    const auto along = [](double room, double taken, double each) {
      return std::abs(each) < 1e-6 ? std::numeric_limits<double>::max() : (room - std::abs(taken)) / std::abs(each);
    };
    return std::min(along(Room.width(), across.x(), down.x()), along(Room.height(), across.y(), down.y()));
  }
};

/// What holds the whole page or dialog around the owner, so that a layer there lies below later dialogs.
QQuickItem* pageAround(const QQuickItem& owner) {
  QQuickItem* const window = owner.window()->contentItem();
  QQuickItem* page = window;
  for (QQuickItem* around = owner.parentItem(); around && around != window; around = around->parentItem())
    if (around->isFocusScope()) page = around;
  return page;
}

}  // namespace

ItemLayer::ItemLayer(QQuickItem* parent) : QQuickItem(parent), _follower(new FlatTransform(*this)) {
  setFlag(ItemIsFocusScope);  // Its rows may change under the keyboard.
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
  for (QQuickItem* other : _view ? _view->childItems() : QList<QQuickItem*>())
    if (auto* layer = qobject_cast<ItemLayer*>(other); layer && !layer->isAncestorOf(_owner)) layer->close();
  if (_endsTyping && _view && _view->isAncestorOf(_owner->window()->activeFocusItem())) _owner->forceActiveFocus();
  if (!_view) _view = pageAround(*_owner);

  setParentItem(_view);
  _isOpen = true;
  _hasKeyboard = _owner->hasActiveFocus();
  QQuickItemPrivate::get(this)->isTabFence = _hasKeyboard;
  _situation = {};
  follow();
  setVisible(true);
  _frames = connect(_owner->window(), &QQuickWindow::afterAnimating, this, &ItemLayer::follow);
  _owner->window()->installEventFilter(this);
  Q_EMIT isOpenChanged();
}

void ItemLayer::close() {
  if (!std::exchange(_isOpen, false)) return;
  disconnect(_frames);
  if (window()) window()->removeEventFilter(this);
  const bool isOwners = std::exchange(_hasKeyboard, false) && _owner;
  if (hasActiveFocus()) isOwners ? _owner->forceActiveFocus() : setFocus(false);  // Else somebody types elsewhere.
  setVisible(false);
  if (_owner) setParentItem(_owner);
  Q_EMIT isOpenChanged();
}

/// Escape also closes it while the keyboard is with nobody but the page around its owner.
bool ItemLayer::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape) return false;
  const QQuickItem* typedOn = window() ? window()->activeFocusItem() : nullptr;
  if (!_owner || !typedOn || !typedOn->isAncestorOf(_owner)) return false;
  close();
  return true;
}

void ItemLayer::follow() {
  if (!_owner || !_view || !isOwnerInSight()) return close();
  setSize(_owner->size());
  _follower->Set(_owner->itemTransform(_view, nullptr));
  const Situation now{size(), itemTransform(nullptr, nullptr), room()};
  if (std::exchange(_situation, now) != now) place();
}

/// A list may have scrolled it away, and a page may have turned.
bool ItemLayer::isOwnerInSight() const {
  if (!_owner->isVisible() || !window() || _owner->window() != window()) return false;
  const QPointF centre = _owner->boundingRect().center();
  for (QQuickItem* around = _owner->parentItem(); around && around != _view; around = around->parentItem())
    if (around->clip() && !around->contains(around->mapFromItem(_owner, centre))) return false;
  return true;
}

QRectF ItemLayer::room() const {
  const auto* item = qobject_cast<const ItemView*>(_view);
  return item && !item->Room().isEmpty() ? item->Room() : window()->contentItem()->boundingRect() - (QMarginsF() + gap);
}

void ItemLayer::place() {
  if (!_isOpen || !_view) return;
  std::vector<Frame> frames;
  if (_staysInItem) frames.push_back({_view->boundingRect() - (QMarginsF() + gap), itemTransform(_view, nullptr)});
  frames.push_back({room(), itemTransform(nullptr, nullptr)});  // It counts most, and so comes last.

  QSizeF size = _wantedSize;
  if (_staysInItem) {
    const QRectF item = frames.front().ToRoom.inverted().mapRect(frames.front().Room);
    size = size.boundedTo(item.size());
    if (const double beside = std::max(item.bottom() - height() - gap, -gap - item.top()); beside >= _leastHeight)
      size.setHeight(std::min(size.height(), beside));
  }
  size.setHeight(std::min(size.height(), std::max(_leastHeight, frames.back().MostHeight(size.width()))));

  const QPointF after(width() + 2 * gap, height() + gap), before(-2 * gap - size.width(), -gap - size.height());
  const QPointF besides[] = {{after.x(), 0}, {before.x(), 0}};
  const QPointF belowOrAbove[] = {
      {0, after.y()}, {width() - size.width(), after.y()}, {0, before.y()}, {width() - size.width(), before.y()}};
  QRectF best;
  double least = std::numeric_limits<double>::max();
  for (const QPointF start : _isBeside ? std::span<const QPointF>(besides) : belowOrAbove) {
    QRectF panel(start, size);
    for (const Frame& frame : frames) panel.translate(frame.WayIn(panel));
    const double way = QLineF(start, panel.topLeft()).length();
    if (way >= least - 0.5) continue;
    best = panel;
    least = way;
  }
  if (std::exchange(_panel, best) != best) Q_EMIT panelChanged();
}

}  // namespace Ivra::Framework::UI
