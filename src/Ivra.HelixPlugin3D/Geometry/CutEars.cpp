/*
 * Triangulates a face by cutting ears, corners whose triangle with both neighbours holds no other
 * part of the outline. The face is first laid flat so that it runs counter-clockwise, then kept as
 * a ring of linked corners. A queue proposes ears; each cut gives one triangle and has both
 * neighbours checked again. Where the queue runs dry, corners are cut regardless, so the loop
 * still ends.
 */
#include "Ivra.HelixPlugin3D/Geometry/CutEars.h"

#include <QPointF>
#include <cmath>
#include <deque>
#include <limits>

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
      // Counted from the first corner, so that a face far from zero doesn't lose its shape to
      // rounding in the products.
      normal[axis] += (double(a[next]) - b[next]) * (double(a[last]) + b[last]);
    }
  }
  // The axis along which the normal is longest gets dropped. Along another one the face could
  // collapse into a line.
  int main = 0;
  for (int axis = 1; axis < 3; ++axis)
    if (std::abs(normal[axis]) > std::abs(normal[main])) main = axis;
  const int x = (main + 1) % 3, y = (main + 2) % 3;
  // A negative normal means that the two remaining axes show the face from behind. Mirroring x
  // makes it run counter-clockwise again, which the signs in `turn` rely on.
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

/// An outline from which one ear after another is cut. Cutting one changes nothing for any corner but its neighbours.
class Outline {
 public:
  explicit Outline(std::vector<QPointF> points) : _points(std::move(points)) {
    const auto count = static_cast<quint32>(_points.size());
    _next.resize(count), _previous.resize(count), _dentPlaces.resize(count, none);
    for (quint32 i = 0; i < count; ++i) {
      _next[i] = (i + 1) % count;
      _previous[i] = (i + count - 1) % count;
    }
    // Needs all links to be set, as a corner's turn depends on both neighbours. Straight corners
    // count as dents too.
    for (quint32 i = 0; i < count; ++i)
      if (turnAt(i) <= 0) {
        _dentPlaces[i] = static_cast<quint32>(_dents.size());
        _dents.push_back(i);
      }
  }

  quint32 Next(quint32 corner) const { return _next[corner]; }
  quint32 Previous(quint32 corner) const { return _previous[corner]; }
  bool IsCutOff(quint32 corner) const { return _next[corner] == corner; }

  bool IsEar(quint32 corner) const {
    if (turnAt(corner) <= 0) return false;
    const QPointF a = _points[_previous[corner]], b = _points[corner], c = _points[_next[corner]];
    const double left = std::min({a.x(), b.x(), c.x()}), right = std::max({a.x(), b.x(), c.x()});
    const double bottom = std::min({a.y(), b.y(), c.y()}), top = std::max({a.y(), b.y(), c.y()});
    return std::ranges::none_of(_dents, [&](quint32 dent) {
      const QPointF p = _points[dent];
      if (p.x() < left || p.x() > right || p.y() < bottom || p.y() > top) return false;
      // A dent in the same place as one of the ear's corners, such as the corner itself or a
      // duplicate, doesn't block it.
      if (p == a || p == b || p == c) return false;
      // Zero counts as inside: a dent that touches a side of the triangle blocks the ear as well.
      return turn(a, b, p) >= 0 && turn(b, c, p) >= 0 && turn(c, a, p) >= 0;
    });
  }

  void Cut(quint32 corner) {
    const quint32 before = _previous[corner], after = _next[corner];
    _next[before] = after;
    _previous[after] = before;
    // A link to itself marks the corner as cut, which `IsCutOff` looks for.
    _next[corner] = corner;
    forgetDent(corner);
    // A cut may straighten out a neighbour that was a dent. Corners are not added to the dents
    // here, they only leave them.
    for (const quint32 neighbour : {before, after})
      if (turnAt(neighbour) > 0) forgetDent(neighbour);
  }

 private:
  static constexpr quint32 none = std::numeric_limits<quint32>::max();

  double turnAt(quint32 i) const { return turn(_points[_previous[i]], _points[i], _points[_next[i]]); }

  // Removes in constant time by moving the last dent into the gap: without 2, the dents 2, 5, 7
  // become 7, 5. Where the corner is itself the last, its place must stay `none`.
  void forgetDent(quint32 corner) {
    const quint32 place = std::exchange(_dentPlaces[corner], none);
    if (place == none) return;
    if (_dents.back() != corner) _dentPlaces[_dents.back()] = place;
    _dents[place] = _dents.back();
    _dents.pop_back();
  }

  std::vector<QPointF> _points;
  std::vector<quint32> _next, _previous;
  std::vector<quint32> _dents;       // Only these can lie within an ear.
  std::vector<quint32> _dentPlaces;  // For each corner, its place among them.
};

}  // namespace

std::vector<quint32> CutEars(std::span<const QVector3D> corners, const std::stop_token& token) {
  Outline outline(flatten(corners));
  const auto count = static_cast<quint32>(corners.size());
  std::deque<quint32> ears;
  const auto check = [&](quint32 corner) {
    if (token.stop_requested()) throw OperationCanceledException();
    if (outline.IsEar(corner)) ears.push_back(corner);
  };
  for (quint32 i = 0; i < count; ++i) check(i);

  std::vector<quint32> triangles;
  triangles.reserve(3 * (count - 2));
  quint32 corner = 0;  // Always one that is left.
  for (quint32 left = count; left > 2;) {
    if (!ears.empty()) {
      const quint32 ear = ears.front();
      ears.pop_front();
      // Entries get stale: a corner may be queued twice, be cut already, or have new neighbours
      // since. Skipping one leaves the count as it is.
      if (outline.IsCutOff(ear) || !outline.IsEar(ear)) continue;
      corner = ear;
    }  // Else the outline crosses itself, and any corner will do.
    const quint32 before = outline.Previous(corner), after = outline.Next(corner);
    // In the outline's order, so triangles wind as the face does. A convex square gives (3, 0, 1),
    // then (3, 1, 2).
    triangles.insert(triangles.end(), {before, corner, after});
    outline.Cut(corner);
    --left;
    corner = after;
    check(before);
    check(after);
  }
  return triangles;
}

}  // namespace Ivra::HelixPlugin3D
