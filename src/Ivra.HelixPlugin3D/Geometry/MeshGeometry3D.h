#pragma once
#include <QVector2D>
#include <QVector3D>
#include <vector>

#include "Ivra.HelixPlugin3D/Geometry/ModelOrigin.h"

namespace Ivra::HelixPlugin3D {

/// Triangles over shared corners. Every list of corners is as long as `Positions`, or empty.
struct MeshGeometry3D {
  std::vector<QVector3D> Positions;
  /// Where those are counted from: the same for all meshes of a model.
  ModelOrigin Origin;
  std::vector<QVector3D> Normals;
  /// The directions on the surface in which a picture's columns and rows go.
  std::vector<QVector3D> Tangents, BiTangents;
  /// (0, 0) is a picture's top left corner.
  std::vector<QVector2D> TextureCoordinates;
  std::vector<quint32> TriangleIndices;
};

/// A corner's normal is the mean of its triangles', weighted by the angle at their first corner.
void ComputeNormals(MeshGeometry3D& mesh);

/// Needs normals. Where the texture gives no direction, any on the surface will do.
void ComputeTangents(MeshGeometry3D& mesh);

}  // namespace Ivra::HelixPlugin3D
