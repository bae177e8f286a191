#include "Ivra.UI/Controls/Board/Chrome/ConstrainedItem.h"

#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Geometry/BoardConstraint.h"

namespace Ivra::UI {

void ConstrainedItem::componentComplete() {
  QQuickItem::componentComplete();
  const BoardItem* item = FindParent<BoardItem>(this);
  if (!item) return;
  const auto update = [this, item] { constrain(*item); };
  connect(item, &BoardItem::placementChanged, this, update);
  connect(this, &ConstrainedItem::constraintChanged, item, update);
  update();
}

void ConstrainedItem::constrain(const BoardItem& item) {
  const QRectF board = item.HostBoard().GetBounds();
  setVisible(board.isEmpty() || board.intersects(item.ToBoard().mapRect(item.Geometry().Bounds())));
  const BoardConstraint constraint{_corner, _inset, _outset};
  const QPointF side = MapVector(item.ToBoard(), {_sideOutset, 0});
  const double across = std::abs(side.x()), along = std::abs(side.y());
  const QRectF visible = board.adjusted(across, along, -across, -along);
  setPosition(constraint.Place(item.Geometry().Size, item.ToBoard(), visible));

  const bool isLeft = _corner == Qt::TopLeftCorner || _corner == Qt::BottomLeftCorner;
  const double shift = std::max(0.0, isLeft ? x() - _inset : item.Geometry().Size.width() - _inset - x());
  if (std::exchange(_shift, shift) != shift)
    QMetaObject::invokeMethod(this, &ConstrainedItem::shiftChanged, Qt::QueuedConnection);
}

}  // namespace Ivra::UI
