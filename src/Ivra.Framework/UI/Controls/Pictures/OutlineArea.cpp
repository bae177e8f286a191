#include "Ivra.Framework/UI/Controls/Pictures/OutlineArea.h"

namespace Ivra::Framework::UI {

OutlineArea::OutlineArea(QQuickItem* parent) : PressArea(parent) {
  connect(this, &OutlineArea::pressedChanged, this, &OutlineArea::lookChanged);
  connect(this, &OutlineArea::activeFocusChanged, this, &OutlineArea::lookChanged);
}

void OutlineArea::Place(const QTransform& placement) {
  const QRectF place = placement.mapRect(_outline.Path.boundingRect());
  setPosition(place.topLeft());
  setSize(place.size());
  _toOutline = (placement * QTransform::fromTranslate(-place.x(), -place.y())).inverted();
}

bool OutlineArea::contains(const QPointF& point) const {
  if (!TakesInput() || !covers(point)) return false;
  const QList<QQuickItem*> all = parentItem() ? parentItem()->childItems() : QList<QQuickItem*>();
  return std::none_of(all.begin() + all.indexOf(this) + 1, all.end(), [&](const QQuickItem* other) {
    const auto* area = qobject_cast<const OutlineArea*>(other);
    return area && area->isVisible() && area->covers(mapToItem(area, point));
  });
}

}  // namespace Ivra::Framework::UI
