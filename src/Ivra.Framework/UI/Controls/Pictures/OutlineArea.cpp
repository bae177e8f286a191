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
  return TakesInput() && _outline.Path.contains(_toOutline.map(point));
}

}  // namespace Ivra::Framework::UI
