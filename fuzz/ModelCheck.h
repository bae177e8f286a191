/*
 * Helpers for fuzzing readers of 3D models: TryRead passes the input to a reader as a device, and
 * Check stops the run if a mesh that came out is inconsistent.
 */
#pragma once
#include <QBuffer>
#include <cmath>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Geometry/MeshGeometry3D.h"

namespace Ivra::HelixPlugin3D {

/// What the graphics card relies on.
inline void Check(const MeshGeometry3D& mesh) {
  const size_t corners = mesh.Positions.size();
  if (mesh.TriangleIndices.size() % 3 != 0) qFatal("Half a triangle.");
  // Indices count from zero: with four corners, 3 is the last valid one.
  for (const quint32 corner : mesh.TriangleIndices)
    if (corner >= corners) qFatal("A triangle names a corner that isn't there.");
  for (const auto* list : {&mesh.Normals, &mesh.Tangents, &mesh.BiTangents}) {
    if (list->size() != corners) qFatal("A list is too short.");
    // A sum is NaN as soon as one part is, so one test covers all three.
    for (const QVector3D& direction : *list)
      if (std::isnan(direction.x() + direction.y() + direction.z())) qFatal("A direction is no number.");
  }
  // Texture coordinates may be missing altogether, unlike the three lists above.
  if (!mesh.TextureCoordinates.empty() && mesh.TextureCoordinates.size() != corners) qFatal("A texture slips.");
}

/// Reads the bytes, which may be damaged, but must not do worse.
template <class Read>
void TryRead(const char* data, size_t size, Read read) {
  QByteArray bytes(data, static_cast<qsizetype>(size));
  QBuffer buffer(&bytes);
  buffer.open(QBuffer::ReadOnly);
  try {
    // Only InvalidDataException counts as a refusal, and other exceptions escape.
    read(buffer);
  } catch (const InvalidDataException&) {
  }
}

}  // namespace Ivra::HelixPlugin3D
