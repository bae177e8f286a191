#pragma once
#include <QColor>
#include <QLineF>
#include <QRectF>
#include <algorithm>
#include <memory>
#include <span>
#include <vector>

namespace Ivra::Ink {

/// Ink is kept in annotation units: the larger side of its item is so many long, whatever its size on the screen.
constexpr double UnitsPerSide = 1000;

inline double PixelsPerUnit(QSizeF item) { return std::max(item.width(), item.height()) / UnitsPerSide; }

struct InkPoint {
  float X = 0;
  float Y = 0;
  float Pressure = 0.5f;  ///< From 0 to 1. At 0.5 the tip has its plain size.

  QPointF Position() const { return {X, Y}; }
  bool operator==(const InkPoint&) const = default;
};

enum class PenTipShape { Circle, Rectangle };

struct InkDrawingAttributes {
  QColor Color = Qt::black;
  QSizeF Size{2, 2};  ///< Of the tip, in the units of the points.
  PenTipShape PenTip = PenTipShape::Circle;
  bool FitToCurve = true;  ///< Changes only the look: the points stay the pen's own.
  bool IgnorePressure = false;
  bool DrawAsHighlighter = false;

  /// By how much that pressure widens the tip.
  double TipScale(float pressure) const { return IgnorePressure ? 1 : 0.25 + 1.5 * pressure; }
  /// All that the tip can cover on its way through these points, of which there is at least one.
  QRectF BoundsOf(std::span<const InkPoint> points) const;

  bool operator==(const InkDrawingAttributes&) const = default;
};

/// Names a stroke within its container. A later stroke has a higher one.
using StrokeId = quint64;

/// A finished line. It never changes, so copies share it, cost nothing and may go to the pool.
class InkStroke {
 public:
  /// Takes at least one point.
  InkStroke(std::vector<InkPoint> points, const InkDrawingAttributes& attributes);

  std::span<const InkPoint> Points() const { return _data->Points; }
  const InkDrawingAttributes& DrawingAttributes() const { return _data->Attributes; }
  /// With the line's width.
  const QRectF& BoundingRect() const { return _data->Bounds; }

  /// Whether the segment meets the line, at the width that it has there.
  bool IsCrossedBy(const QLineF& segment) const;

 private:
  struct Data {
    QRectF Bounds;
    InkDrawingAttributes Attributes;
    std::vector<InkPoint> Points;
  };
  std::shared_ptr<const Data> _data;
};

/// Empty without strokes.
QRectF BoundsOf(std::span<const InkStroke> strokes);

}  // namespace Ivra::Ink
