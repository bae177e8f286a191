/*
 * Turns a stroke into the outline that its pen tip sweeps over. CentreLineOf first gives the line
 * of points, rounded if the stroke asks for it; then one of two sweeps, for a rectangular or an
 * elliptic tip, lays shapes along its segments, with widths that follow the pressure. The shapes
 * overlap, and the winding fill joins them into one area.
 */
#include "Ivra.Ink/Drawing/Internal/Outline.h"

#include <QTransform>
#include <algorithm>
#include <cmath>

namespace Ivra::Ink {
namespace {

InkPoint between(const InkPoint& a, const InkPoint& b, float share) {
  return {a.X + (b.X - a.X) * share, a.Y + (b.Y - a.Y) * share, a.Pressure + (b.Pressure - a.Pressure) * share};
}

/// Rounds the corner from the middle of one side to the middle of the other. Where the pen turns back, as at the tip
/// of a "V", the corner is meant, and stays.
void appendCorner(std::vector<InkPoint>& line, InkPoint before, InkPoint corner, InkPoint after, double tolerance) {
  const QPointF in = corner.Position() - before.Position(), out = after.Position() - corner.Position();
  const InkPoint from = between(before, corner, 0.5f), to = between(corner, after, 0.5f);
  const double onward = QPointF::dotProduct(in, out);
  // Compares squares to save the roots: the turn is over 135° where cos² exceeds 1/2. From (1, 0)
  // to (-1, 0.5) it is 2 > 1.25, a tip; to (-1, 1) it is 2 > 2, and the corner is rounded.
  if (onward < 0 && 2 * onward * onward > QPointF::dotProduct(in, in) * QPointF::dotProduct(out, out)) {  // Over 135°.
    line.push_back(corner);
  } else {
    const double bulge = (out - in).manhattanLength() / 8;
    // A bulge of 2 with a tolerance of 0.5 gives 1 + 2 = 3 steps. A straight, even line has no
    // bulge and adds just its end; 33 steps are the most.
    const int steps = 1 + static_cast<int>(std::min(std::sqrt(bulge / tolerance), 32.0));
    for (int step = 1; step < steps; ++step) {
      const float share = static_cast<float>(step) / static_cast<float>(steps);
      // A point of the quadratic Bézier curve with the corner as its control point; pressure is
      // blended along with the place.
      line.push_back(between(between(from, corner, share), between(corner, to, share), share));
    }
  }
  line.push_back(to);
}

QPainterPath sweepRectangle(std::span<const InkPoint> line, const InkDrawingAttributes& attributes) {
  QPainterPath outline;
  for (size_t i = 1; i < line.size(); ++i) {
    const QPointF from = line[i - 1].Position(), to = line[i].Position();
    const QSizeF half = attributes.Size * attributes.TipScale((line[i - 1].Pressure + line[i].Pressure) / 2) / 2;
    // The tip's corner that leads the way, and the one that follows it clockwise.
    const QPointF lead(to.x() < from.x() ? -half.width() : half.width(),
                       to.y() < from.y() ? -half.height() : half.height());
    const QPointF side = (lead.x() > 0) == (lead.y() > 0) ? QPointF(-lead.x(), lead.y()) : QPointF(lead.x(), -lead.y());
    // The hull of the tip's box at both ends. Where both are the same point it shrinks to the box
    // itself, so a dot still shows.
    outline.addPolygon(QPolygonF({to - side, to + lead, to + side, from + side, from - lead, from - side}));
    outline.closeSubpath();
  }
  return outline;
}

/// In runs of about one width, each traced where the tip is a circle.
QPainterPath sweepEllipse(std::span<const InkPoint> line, const InkDrawingAttributes& attributes) {
  // Dividing y by this makes the ellipse a circle, which a round stroker can trace: with a tip of
  // 4 x 2, y = 10 becomes 20. The last line scales it back.
  const double squeeze = attributes.Size.height() / attributes.Size.width();
  const auto placeOf = [squeeze](const InkPoint& point) { return QPointF(point.X, point.Y / squeeze); };
  const auto widthAt = [&](size_t i) {
    return attributes.Size.width() * attributes.TipScale((line[i - 1].Pressure + line[i].Pressure) / 2);
  };

  QPainterPathStroker stroker;
  stroker.setCapStyle(Qt::RoundCap);
  stroker.setJoinStyle(Qt::RoundJoin);
  QPainterPath outline;
  for (size_t i = 1; i < line.size();) {
    const double width = widthAt(i);
    QPainterPath run(placeOf(line[i - 1]));
    // Takes at least one segment, then goes on while the width stays within 3% of the first.
    // Widths 10, 10.2 and 10.4 end the run after the second, drawn at 10.1. The next run starts at
    // this one's last point, and round caps hide the joint.
    do run.lineTo(placeOf(line[i]));
    while (++i < line.size() && std::abs(widthAt(i) - width) < 0.03 * width);
    // lineTo adds nothing for a point equal to the last, and without a segment there would be
    // nothing to stroke.
    if (run.isEmpty()) run.lineTo(run.currentPosition() + QPointF(0.001, 0));  // A dot.
    stroker.setWidth((width + widthAt(i - 1)) / 2);
    outline.addPath(stroker.createStroke(run));
  }
  return QTransform::fromScale(1, squeeze).map(outline);
}

}  // namespace

std::vector<InkPoint> CentreLineOf(const InkStroke& stroke, double tolerance) {
  const std::span<const InkPoint> points = stroke.Points();
  // Doubled, because the sweeps work on pairs of points.
  if (points.size() == 1) return {points[0], points[0]};
  if (!stroke.DrawingAttributes().FitToCurve) return {points.begin(), points.end()};

  // Each corner starts at the middle of the side before it, so the first half side is laid here
  // and the last one is closed by the final point.
  std::vector<InkPoint> line{points[0], between(points[0], points[1], 0.5f)};
  line.reserve(2 * points.size());
  for (size_t i = 1; i + 1 < points.size(); ++i) appendCorner(line, points[i - 1], points[i], points[i + 1], tolerance);
  line.push_back(points.back());
  return line;
}

QPainterPath OutlineOf(const InkStroke& stroke, double tolerance) {
  const InkDrawingAttributes& attributes = stroke.DrawingAttributes();
  const auto sweep = attributes.PenTip == PenTipShape::Rectangle ? sweepRectangle : sweepEllipse;
  // The centre line is a temporary that lives until the sweep returns, so the span onto it holds.
  QPainterPath outline = sweep(CentreLineOf(stroke, tolerance), attributes);
  // With the default odd-even rule, places covered twice would become holes.
  outline.setFillRule(Qt::WindingFill);
  return outline;
}

}  // namespace Ivra::Ink
