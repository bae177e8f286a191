#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

namespace Ivra::HelixPlugin3D {

/// The six faces of a DDS cube, each as a file of its own: our decoders know only plain pictures. For the pool.
std::array<QByteArray, 6> SplitSkyBox(const QByteArray& file);

/// In the order of `SceneBackdrop::Sky`. Fails for what is no sky box.
Task<std::array<SharedPicture, 6>> ReadSkyBoxAsync(std::shared_ptr<IIvraFile> file);

}  // namespace Ivra::HelixPlugin3D
