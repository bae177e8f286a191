#include "Ivra.UI/Controls/Board/Geometry/BoardConstraint.h"

#include <QLineF>
#include <QPolygonF>
#include <algorithm>

#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {
namespace {

QRectF inflate(QRectF area, double by) {
  return {area.x() - by, area.y() - by, std::max(0.0, area.width() + 2 * by), std::max(0.0, area.height() + 2 * by)};
}

QPolygonF cornersOf(QRectF area) { return {{area.topLeft(), area.topRight(), area.bottomRight(), area.bottomLeft()}}; }

QPointF cornerOf(QRectF area, Qt::Corner corner) {
  const bool right = corner == Qt::TopRightCorner || corner == Qt::BottomRightCorner;
  const bool bottom = corner == Qt::BottomLeftCorner || corner == Qt::BottomRightCorner;
  return {right ? area.right() : area.left(), bottom ? area.bottom() : area.top()};
}

QPointF clampInto(QRectF area, QPointF point) {
  return {std::clamp(point.x(), area.left(), area.right()), std::clamp(point.y(), area.top(), area.bottom())};
}

/// The outline's corners in the area, and its crossings with the area's edges. Unless the very last test finds a
/// crossing, the outline's extremes follow, drawn into the area: so there always is a point.
QPolygonF pointsWithin(QRectF area, const QPolygonF& outline) {
  const auto edge = [](const QPolygonF& polygon, int i) { return QLineF(polygon[i], polygon[(i + 1) % 4]); };
  const QPolygonF frame = cornersOf(area);
  QPolygonF points;
  bool crossed = false;
  for (int i = 0; i < 4; ++i) {
    if (area.contains(outline[i])) points << outline[i];
    for (int side = 0; side < 4; ++side) {
      QPointF crossing;
      crossed = edge(outline, i).intersects(edge(frame, side), &crossing) == QLineF::BoundedIntersection;
      if (crossed) points << crossing;
    }
  }
  const QRectF extremes = outline.boundingRect();
  if (!crossed) points << clampInto(area, extremes.topLeft()) << clampInto(area, extremes.bottomRight());
  return points;
}

}  // namespace

QPointF BoardConstraint::Place(QSizeF item, const QTransform& itemToBoard, QRectF visible) const {
  const QRectF inner = inflate({{}, item}, -Inset);
  const QPointF home = cornerOf(inner, Corner);
  const QPointF wanted = itemToBoard.map(home);
  const QRectF reach = inflate(visible, -Outset);
  if (visible.isEmpty() || Inset > item.width() || Inset > item.height() || reach.contains(wanted)) return home;

  const QTransform boardToItem = itemToBoard.inverted();
  QPolygonF candidates = pointsWithin(reach, itemToBoard.map(cornersOf(inner)));
  for (const QPointF corner : cornersOf(reach))
    if (inner.contains(boardToItem.map(corner))) candidates << corner;
  const QPointF nearest = std::ranges::min(candidates, {}, [&](QPointF point) { return Length(point - wanted); });
  return boardToItem.map(clampInto(reach, nearest));
}

}  // namespace Ivra::UI
