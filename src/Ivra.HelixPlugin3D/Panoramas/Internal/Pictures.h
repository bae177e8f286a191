#pragma once
#include <array>
#include <optional>

#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"

// The pictures that lie in a panorama's folder, by their names.
namespace Ivra::HelixPlugin3D {

/// The first picture; null where there is none.
std::shared_ptr<Framework::IIvraFile> FindSpherePicture(const Core::Item& panorama);

/// Six pictures whose names mark the faces of a cube, as meshes. Nothing where one of them is missing.
std::optional<std::vector<KvMesh>> FindCubePictures(const Core::Item& panorama);

}  // namespace Ivra::HelixPlugin3D
