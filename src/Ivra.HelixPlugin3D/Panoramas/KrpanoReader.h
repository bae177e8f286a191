#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"

/// Turns a krpano tour into scenes. Of a tour it takes the scenes with their titles, pictures and hotspots, and passes
/// over all else.
namespace Ivra::HelixPlugin3D::KrpanoReader {

/// In the tour's order. Fails where the tour is damaged; a damaged tour that it includes is logged and left out.
Task<std::vector<KvScene>> ReadAsync(std::shared_ptr<Framework::IIvraFile> tour,
                                     std::shared_ptr<Framework::IIvraFolder> folder);

/// Finds the files and items that a scene of the panorama names. What is not there stays null.
Task<KvScene> ResolveAsync(KvScene scene, std::shared_ptr<Core::Item> panorama);

}  // namespace Ivra::HelixPlugin3D::KrpanoReader
