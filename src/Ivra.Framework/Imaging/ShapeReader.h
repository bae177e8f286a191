#pragma once
#include <QColor>
#include <QPainterPath>
#include <optional>

namespace Ivra::Framework {

struct Shape {
  QPainterPath Outline;
  QColor Fill = Qt::transparent;

  /// The outline, stretched until it touches all four sides of the area.
  QPainterPath StretchedOver(const QRectF& area) const;
};

/// Reads the markup of a mask: one Path, Ellipse, Rectangle, Polygon or Polyline. It only looks at the outline and
/// the fill, and loads nothing that the markup names. Nothing for any other text, or for a shape without an area.
std::optional<Shape> ReadShape(const QString& markup);

}  // namespace Ivra::Framework
