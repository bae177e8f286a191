/*
 * Derives normals and tangents for a mesh from its triangles. Both functions add up a contribution
 * of each triangle at its three corners and then bring the sums to unit length, so corners that
 * triangles share come out smooth. Normals have to be there first, because tangents are laid into
 * the plane across them.
 */
#include "Ivra.HelixPlugin3D/Geometry/MeshGeometry3D.h"

#include <algorithm>
#include <cmath>

namespace Ivra::HelixPlugin3D {
namespace {

/// Vectors too short to have a direction stay as they are, so that a degenerate triangle harms nobody. What was too
/// large to reckon with has none.
QVector3D directionOf(QVector3D vector) {
  const float length = vector.length();
  if (!std::isfinite(length)) return {};
  return length < 1e-6f ? vector : vector / length;
}

/// `normalized` takes the sides of a finely meshed model for null.
QVector3D unitOf(QVector3D vector) {
  const float length = vector.length();
  return std::isnormal(length) ? vector / length : QVector3D();
}

QVector3D anyAcross(QVector3D normal) {
  // A unit normal with an x of 0.9 or more has a y below 0.44, so the chosen axis is never nearly
  // parallel to it and the cross product keeps a usable length.
  const QVector3D axis = std::abs(normal.x()) < 0.9f ? QVector3D(1, 0, 0) : QVector3D(0, 1, 0);
  return QVector3D::crossProduct(axis, normal).normalized();
}

template <class Use>
void forEachTriangle(const MeshGeometry3D& mesh, Use use) {
  // Indices left over at the end are ignored: seven give two triangles.
  for (size_t i = 0; i + 2 < mesh.TriangleIndices.size(); i += 3)
    use(mesh.TriangleIndices[i], mesh.TriangleIndices[i + 1], mesh.TriangleIndices[i + 2]);
}

}  // namespace

void ComputeNormals(MeshGeometry3D& mesh) {
  mesh.Normals.assign(mesh.Positions.size(), {});
  forEachTriangle(mesh, [&](quint32 a, quint32 b, quint32 c) {
    const QVector3D toB = mesh.Positions[b] - mesh.Positions[a], toC = mesh.Positions[c] - mesh.Positions[a];
    const double cosine = QVector3D::dotProduct(unitOf(toB), unitOf(toC));
    // Clamped because rounding may bring the cosine beyond 1, where acos gives no number. A
    // triangle with a null side gets a right angle here, but its normal is null and adds nothing.
    const auto angle = static_cast<float>(std::acos(std::clamp(cosine, -1.0, 1.0)));
    const QVector3D normal = unitOf(QVector3D::crossProduct(toB, toC)) * angle;
    for (const quint32 corner : {a, b, c}) mesh.Normals[corner] += normal;
  });
  for (QVector3D& normal : mesh.Normals) normal = directionOf(normal);
}

void ComputeTangents(MeshGeometry3D& mesh) {
  mesh.Tangents.assign(mesh.Positions.size(), {});
  mesh.BiTangents.assign(mesh.Positions.size(), {});
  if (!mesh.TextureCoordinates.empty()) {
    forEachTriangle(mesh, [&](quint32 a, quint32 b, quint32 c) {
      const QVector3D toB = mesh.Positions[b] - mesh.Positions[a], toC = mesh.Positions[c] - mesh.Positions[a];
      const QVector2D u = mesh.TextureCoordinates[b] - mesh.TextureCoordinates[a];
      const QVector2D v = mesh.TextureCoordinates[c] - mesh.TextureCoordinates[a];
      const float area = u.x() * v.y() - v.x() * u.y();
      // A triangle that has no area in the texture tells no direction, and dividing by it would
      // spoil the sums of its corners.
      if (!std::isnormal(area)) return;
      // Solves toB = u.x * columns + u.y * rows, and the same for toC with v. With u = (2, 0) and
      // v = (0, 1), the columns are toB / 2 and the rows toC.
      const QVector3D columns = (toB * v.y() - toC * u.y()) / area, rows = (toC * u.x() - toB * v.x()) / area;
      for (const quint32 corner : {a, b, c}) {
        mesh.Tangents[corner] += columns;
        mesh.BiTangents[corner] += rows;
      }
    });
  }
  for (size_t i = 0; i < mesh.Positions.size(); ++i) {
    const QVector3D normal = mesh.Normals[i];
    QVector3D& tangent = mesh.Tangents[i];
    const QVector3D rows = std::exchange(mesh.BiTangents[i], {});
    // Takes out the part along the normal, so that the tangent lies on the surface.
    tangent = (tangent - normal * QVector3D::dotProduct(normal, tangent)).normalized();
    if (!(tangent.lengthSquared() > 0.5f)) tangent = anyAcross(normal);  // Also for what is no number.
    const QVector3D across = QVector3D::crossProduct(normal, tangent);
    // The sums of the rows only decide the sign: a mirrored texture turns the bitangent round,
    // while it stays at a right angle to the other two.
    mesh.BiTangents[i] = QVector3D::dotProduct(across, rows) < 0 ? -across : across;
  }
}

}  // namespace Ivra::HelixPlugin3D
