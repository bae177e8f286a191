#include "Ivra.HelixPlugin3D/Geometry/SplitCreases.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Ivra::HelixPlugin3D {
namespace {

constexpr float CosineOfCrease = 0.77f;
constexpr quint32 none = std::numeric_limits<quint32>::max();

/// Triangles with a side in common, joined into groups. Each is known by its place among those at one point.
class Groups {
 public:
  void StartAnew(size_t count) {
    _joined.resize(count);
    std::iota(_joined.begin(), _joined.end(), 0);
  }
  void Join(quint32 a, quint32 b) { _joined[Of(a)] = Of(b); }
  quint32 Of(quint32 place) {
    while (_joined[place] != place) place = _joined[place] = _joined[_joined[place]];
    return place;
  }

 private:
  std::vector<quint32> _joined;
};

}  // namespace

void SplitCreases(MeshGeometry3D& mesh, std::span<const quint32> smoothing) {
  std::vector<quint32>& indices = mesh.TriangleIndices;
  std::vector<QVector3D> facing;
  facing.reserve(indices.size() / 3);
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const QVector3D a = mesh.Positions[indices[i]];
    const QVector3D normal =
        QVector3D::crossProduct(mesh.Positions[indices[i + 1]] - a, mesh.Positions[indices[i + 2]] - a);
    const float length = normal.length();
    facing.push_back(length > 0 ? normal / length : QVector3D());
  }
  const auto isSmooth = [&](quint32 a, quint32 b) {  // Two corners of different triangles.
    return smoothing.empty() ? QVector3D::dotProduct(facing[a / 3], facing[b / 3]) > CosineOfCrease
                             : (smoothing[a / 3] & smoothing[b / 3]) != 0;
  };

  // All corners, point by point; those of each end where the next point's begin. Triangles without a size stay out.
  std::vector<quint32> ends(mesh.Positions.size() + 1), corners(indices.size());
  const auto forEachCorner = [&](auto use) {
    for (quint32 corner = 0; corner < indices.size(); ++corner)
      if (!facing[corner / 3].isNull()) use(corner, indices[corner]);
  };
  forEachCorner([&](quint32, quint32 point) { ++ends[point + 1]; });
  std::partial_sum(ends.begin(), ends.end(), ends.begin());
  forEachCorner([&](quint32 corner, quint32 point) { corners[ends[point]++] = corner; });

  Groups groups;
  std::vector<std::pair<quint32, quint32>> sides;  // The point at the other end, and the triangle's place.
  std::vector<quint32> points;                     // Of each group, once it has one of its own.
  const std::span all(corners);
  for (size_t point = 0, start = 0; point + 1 < ends.size(); start = ends[point++]) {
    const std::span around = all.subspan(start, ends[point] - start);
    if (std::ranges::all_of(around, [&](quint32 corner) { return isSmooth(around.front(), corner); })) continue;

    groups.StartAnew(around.size());
    sides.clear();
    for (quint32 place = 0; place < around.size(); ++place)
      for (const quint32 next : {1, 2})
        sides.emplace_back(indices[around[place] / 3 * 3 + (around[place] + next) % 3], place);
    std::ranges::sort(sides);
    for (size_t i = 1; i < sides.size(); ++i)
      if (const auto& [end, place] = sides[i]; sides[i - 1].first == end)
        if (isSmooth(around[sides[i - 1].second], around[place])) groups.Join(place, sides[i - 1].second);

    points.assign(around.size(), none);
    points[groups.Of(0)] = static_cast<quint32>(point);
    for (quint32 place = 0; place < around.size(); ++place) {
      quint32& own = points[groups.Of(place)];
      if (own == none) {
        own = static_cast<quint32>(mesh.Positions.size());
        mesh.Positions.push_back(QVector3D(mesh.Positions[point]));
        if (!mesh.TextureCoordinates.empty())
          mesh.TextureCoordinates.push_back(QVector2D(mesh.TextureCoordinates[point]));
      }
      indices[around[place]] = own;
    }
  }
}

}  // namespace Ivra::HelixPlugin3D
