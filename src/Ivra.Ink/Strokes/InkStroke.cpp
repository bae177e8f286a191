/*
 * Turns the points of a pen line into a stroke that cannot change, and tells whether a segment
 * meets it. The constructor works out the bounds once through `InkDrawingAttributes::BoundsOf` and
 * shares them with all copies. `IsCrossedBy` takes the line as a chain of straight steps and
 * measures each at its own width.
 */
#include "Ivra.Ink/Strokes/InkStroke.h"

#include <algorithm>

namespace Ivra::Ink {
namespace {

double squaredDistance(QPointF point, const QLineF& segment) {
  const QPointF along = segment.p2() - segment.p1();
  const double squaredLength = QPointF::dotProduct(along, along);
  // A segment without length gets share 0, which avoids a division by zero. From (0,0) to (10,0),
  // the point (13,4) has share 1.3, clamped to 1: the gap is (3,4), the result 25.
  const double share = squaredLength > 0 ? QPointF::dotProduct(point - segment.p1(), along) / squaredLength : 0;
  const QPointF gap = point - segment.pointAt(std::clamp(share, 0.0, 1.0));
  return QPointF::dotProduct(gap, gap);
}

bool areWithin(double distance, const QLineF& a, const QLineF& b) {
  // Segments that do not cross are nearest at one of their four ends, so these distances suffice.
  return a.intersects(b) == QLineF::BoundedIntersection ||
         std::min({squaredDistance(a.p1(), b), squaredDistance(a.p2(), b), squaredDistance(b.p1(), a),
                   squaredDistance(b.p2(), a)}) <= distance * distance;
}

}  // namespace

QRectF InkDrawingAttributes::BoundsOf(std::span<const InkPoint> points) const {
  InkPoint least = points.front(), most = least;
  for (const InkPoint& point : points) {
    least = {std::min(least.X, point.X), std::min(least.Y, point.Y)};
    most = {std::max(most.X, point.X), std::max(most.Y, point.Y), std::max(most.Pressure, point.Pressure)};
  }
  // Size 2 at pressure 1 gives the scale 1.75, and so a reach of 1.75 to each side.
  const QPointF reach = QPointF(Size.width(), Size.height()) * TipScale(most.Pressure) / 2;
  return {least.Position() - reach, most.Position() + reach};
}

InkStroke::InkStroke(std::vector<InkPoint> points, const InkDrawingAttributes& attributes) {
  Q_ASSERT(!points.empty());
  points.shrink_to_fit();
  const QRectF bounds = attributes.BoundsOf(points);
  // The points are moved away here, so the bounds must be known before.
  _data = std::make_shared<const Data>(Data{bounds, attributes, std::move(points)});
}

bool InkStroke::IsCrossedBy(const QLineF& segment) const {
  const InkDrawingAttributes& attributes = DrawingAttributes();
  const double radius = std::max(attributes.Size.width(), attributes.Size.height()) / 2;
  const double widest = radius * attributes.TipScale(1);
  const QRectF near = QRectF(segment.p1(), segment.p2()).normalized().adjusted(-widest, -widest, widest, widest);

  // The first round tests a step from the first point to itself, so that a stroke of a single
  // point can be hit.
  InkPoint from = Points().front();
  for (const InkPoint& to : Points()) {
    // Compared by hand, because `QRectF::intersects` finds nothing for a rectangle without height,
    // such as a level step.
    const bool isFar = std::max(from.X, to.X) < near.left() || std::min(from.X, to.X) > near.right() ||
                       std::max(from.Y, to.Y) < near.top() || std::min(from.Y, to.Y) > near.bottom();
    if (!isFar && areWithin(radius * attributes.TipScale(to.Pressure), {from.Position(), to.Position()}, segment))
      return true;
    from = to;
  }
  return false;
}

QRectF BoundsOf(std::span<const InkStroke> strokes) {
  QRectF bounds;
  for (const InkStroke& stroke : strokes) bounds |= stroke.BoundingRect();
  return bounds;
}

}  // namespace Ivra::Ink
