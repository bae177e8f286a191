#pragma once
#include "Ivra.HelixPlugin3D/Geometry/MeshGeometry3D.h"

namespace Ivra::HelixPlugin3D {

/// Gives both sides of a sharp edge corners of their own, so that `ComputeNormals` leaves flat faces flat. `smoothing`
/// has the smoothing groups of each triangle as bits: an edge is smooth where its triangles share one. Without them, it
/// is one where they meet at less than some 40 degrees.
void SplitCreases(MeshGeometry3D& mesh, std::span<const quint32> smoothing = {});

}  // namespace Ivra::HelixPlugin3D
