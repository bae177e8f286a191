#include "Ivra.HelixPlugin3D/Geometry/CutEars.h"

#include <QPointF>
#include <cmath>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::HelixPlugin3D {
namespace {

/// The corners as seen from in front of the face, where the outline runs counter-clockwise.
std::vector<QPointF> flatten(std::span<const QVector3D> corners) {
  double normal[3] = {};  // Newell's: it serves concave faces too.
  for (size_t i = 0; i < corners.size(); ++i) {
    const QVector3D a = corners[i] - corners[0], b = corners[(i + 1) % corners.size()] - corners[0];
    for (int axis = 0; axis < 3; ++axis) {
      const int next = (axis + 1) % 3, last = (axis + 2) % 3;
      normal[axis] += (double(a[next]) - b[next]) * (double(a[last]) + b[last]);
    }
  }
  int main = 0;
  for (int axis = 1; axis < 3; ++axis)
    if (std::abs(normal[axis]) > std::abs(normal[main])) main = axis;
  const int x = (main + 1) % 3, y = (main + 2) % 3;
  const double side = normal[main] < 0 ? -1 : 1;
  std::vector<QPointF> points;
  points.reserve(corners.size());
  for (const QVector3D& corner : corners) points.emplace_back(side * (double(corner[x]) - corners[0][x]), corner[y]);
  return points;
}

/// Positive where `c` lies to the left of the way from `a` to `b`.
double turn(QPointF a, QPointF b, QPointF c) {
  return (b.x() - a.x()) * (c.y() - a.y()) - (b.y() - a.y()) * (c.x() - a.x());
}

}  // namespace

std::vector<quint32> CutEars(std::span<const QVector3D> corners, const std::stop_token& token) {
  const std::vector<QPointF> points = flatten(corners);
  const auto count = static_cast<quint32>(points.size());
  std::vector<quint32> next(count), previous(count);
  for (quint32 i = 0; i < count; ++i) {
    next[i] = (i + 1) % count;
    previous[i] = (i + count - 1) % count;
  }
  const auto turnAt = [&](quint32 i) { return turn(points[previous[i]], points[i], points[next[i]]); };

  std::vector<quint32> dents;  // Only these can lie within an ear. One that has become convex does no harm here.
  for (quint32 i = 0; i < count; ++i)
    if (turnAt(i) <= 0) dents.push_back(i);
  const auto isEar = [&](quint32 ear) {
    if (turnAt(ear) <= 0) return false;
    const QPointF a = points[previous[ear]], b = points[ear], c = points[next[ear]];
    return std::ranges::none_of(dents, [&](quint32 dent) {
      const QPointF p = points[dent];
      if (next[dent] == dent || p == a || p == b || p == c) return false;  // Cut off already, or a corner of the ear.
      return turn(a, b, p) >= 0 && turn(b, c, p) >= 0 && turn(c, a, p) >= 0;
    });
  };

  std::vector<quint32> triangles;
  triangles.reserve(3 * (count - 2));
  quint32 corner = 0;
  for (quint32 left = count, misses = 0; left > 2;) {
    if (token.stop_requested()) throw OperationCanceledException();
    if (misses < left && !isEar(corner)) {  // An outline that crosses itself may have none left: then any will do.
      corner = next[corner];
      ++misses;
      continue;
    }
    triangles.insert(triangles.end(), {previous[corner], corner, next[corner]});
    next[previous[corner]] = next[corner];
    previous[next[corner]] = previous[corner];
    const quint32 cut = std::exchange(corner, next[corner]);
    next[cut] = cut;
    --left;
    misses = 0;
  }
  return triangles;
}

}  // namespace Ivra::HelixPlugin3D
