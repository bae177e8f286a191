/*
 * Measures how far points reach, as a box along the axes or as a sphere around a given centre.
 * Both only grow as points are included, so points can come in batches and in any order.
 */
#pragma once
#include <QVector3D>
#include <cmath>
#include <limits>
#include <span>

namespace Ivra::HelixPlugin3D {

/// Along the axes. It starts inverted, around nothing.
struct BoundingBox {
  static constexpr float Limit = std::numeric_limits<float>::max();

  QVector3D Minimum{Limit, Limit, Limit};
  QVector3D Maximum{-Limit, -Limit, -Limit};

  void Include(QVector3D point) {
    for (int axis = 0; axis < 3; ++axis) {
      Minimum[axis] = std::min(Minimum[axis], point[axis]);
      Maximum[axis] = std::max(Maximum[axis], point[axis]);
    }
  }
  void Include(const BoundingBox& other) {
    // The inverted corners of an empty box, taken as points, would stretch this one to the limits
    // of float.
    if (other.IsEmpty()) return;
    Include(other.Minimum);
    Include(other.Maximum);
  }

  // One axis is enough, since including a point sets all three together.
  bool IsEmpty() const { return Minimum.x() > Maximum.x(); }
  // Halved before they are added, as the sum of two huge corners could overflow.
  QVector3D Center() const { return IsEmpty() ? QVector3D() : Minimum / 2 + Maximum / 2; }
  QVector3D Size() const { return IsEmpty() ? QVector3D() : Maximum - Minimum; }
  float LongestEdge() const { return std::max({Size().x(), Size().y(), Size().z()}); }

  bool operator==(const BoundingBox&) const = default;
};

struct BoundingSphere {
  QVector3D Center;
  float Radius = 0;

  // The centre stays where it is, so it has to be set before. Squares are compared, which leaves a
  // single root for the end.
  void Include(std::span<const QVector3D> points) {
    float farthest = Radius * Radius;
    for (const QVector3D& point : points) farthest = std::max(farthest, (point - Center).lengthSquared());
    Radius = std::sqrt(farthest);
  }
};

inline BoundingBox BoxAround(std::span<const QVector3D> points) {
  BoundingBox box;
  for (const QVector3D& point : points) box.Include(point);
  return box;
}

}  // namespace Ivra::HelixPlugin3D
