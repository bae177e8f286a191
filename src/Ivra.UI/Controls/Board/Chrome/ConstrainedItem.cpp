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
  setPosition(constraint.Place(item.Geometry().Size, item.ToBoard(), item.HostBoard().GetBounds()));
}

}  // namespace Ivra::UI
