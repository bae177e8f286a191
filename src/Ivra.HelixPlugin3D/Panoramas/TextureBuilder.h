#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.HelixPlugin3D/Geometry/FaceType.h"
#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

/// Reads the pictures of a scene that is resolved, on the pool, and lays them around the eye.
namespace Ivra::HelixPlugin3D::TextureBuilder {

/// The largest sides that are read, in pixels.
inline constexpr int LargestSphere = 8192, LargestFace = 4096;

/// With enough pixels for a view of that focal length. Null for a scene without a usable picture. A missing face or
/// tile is dark, and logged. Fails where nothing that is there can be read.
Task<std::shared_ptr<const SceneContent>> BuildAsync(KvScene scene, double focalLength, std::stop_token token);

/// One face of a cube, or the joined tiles of it, its side at most `side` pixels. Null where there is no picture.
Task<QImage> BuildFaceAsync(KvMesh mesh, FaceType face, int side);

/// A whole sphere, unrolled, around the eye.
std::shared_ptr<const SceneContent> SurroundWith(QImage sphere);

}  // namespace Ivra::HelixPlugin3D::TextureBuilder
