#pragma once
#include <QRectF>
#include <QTransform>
#include <cmath>

#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::UI {

/// A change of a placement: a move in the parent's pixels, a scale and a turn about the item's centre.
struct Motion {
  QPointF Translation;
  QSizeF Scale{1, 1};
  double Rotation = 0;  // In degrees, clockwise.

  bool operator==(const Motion&) const = default;
};

/// Where an item lies in its parent, which is the board or another item.
struct Placement {
  QPointF Center;
  QSizeF Size{150, 150};
  double Angle = 0;  // In degrees, clockwise.

  bool operator==(const Placement&) const = default;

  /// In the item's own coordinates, whose origin is its top left corner.
  QRectF Bounds() const { return {{}, Size}; }

  /// From the item's own coordinates to its parent's.
  QTransform ToParent() const {
    return QTransform::fromTranslate(Center.x(), Center.y())
        .rotate(Angle)
        .translate(-Size.width() / 2, -Size.height() / 2);
  }

  /// What it covers of its parent, in an upright rectangle.
  QRectF Around() const { return ToParent().mapRect(Bounds()); }

  /// `fullWidth` is the width of which the record tells the item's share.
  Sdk::BoardTransform ToRecord(QSizeF parent, double fullWidth) const {
    return {Center.x() / parent.width(), Center.y() / parent.height(), Size.width(), Size.height(), Angle,
            Size.width() / fullWidth};
  }
  Sdk::BoardTransform ToRecord(QSizeF parent) const { return ToRecord(parent, parent.width()); }

  Placement After(const Motion& motion) const {
    return {Center + motion.Translation,
            {Size.width() * motion.Scale.width(), Size.height() * motion.Scale.height()},
            std::fmod(Angle + motion.Rotation, 360)};
  }

  /// Turns the short way round.
  Motion MotionTo(const Placement& other) const {
    return {other.Center - Center,
            {other.Size.width() / Size.width(), other.Size.height() / Size.height()},
            std::remainder(other.Angle - Angle, 360)};
  }
};

/// The point at those fractions of an area.
inline QPointF PointIn(QSizeF area, QPointF fractions) {
  return {area.width() * fractions.x(), area.height() * fractions.y()};
}

/// Where `transform` takes a direction, as opposed to a place.
inline QPointF MapVector(const QTransform& transform, QPointF vector) {
  return transform.map(vector) - transform.map(QPointF());
}

inline double Length(QPointF vector) { return std::hypot(vector.x(), vector.y()); }

}  // namespace Ivra::UI
