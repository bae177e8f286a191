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
  const BoardConstraint constraint{_corner, _inset, _outset};
  const QPointF side = MapVector(item.ToBoard(), {_sideOutset, 0});
  const double x = std::abs(side.x()), y = std::abs(side.y());
  const QRectF visible = item.HostBoard().GetBounds().adjusted(x, y, -x, -y);
  setPosition(constraint.Place(item.Geometry().Size, item.ToBoard(), visible));
}

}  // namespace Ivra::UI
