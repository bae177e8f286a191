#pragma once
#include <span>

#include "Ivra.HelixPlugin3D/Cameras/Orbit.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/Object3D.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/TextureHelper.h"

namespace Ivra::HelixPlugin3D {

/// A kind of file that models come in.
struct ModelFormat {
  const char* Extension;
  /// What its models stand and look like, as no file says it.
  HelixPlugin3D::Orientation Orientation;
  /// Reads a file with all that it names but the pictures. The first of a model's files finds the origin for all.
  Task<std::vector<Object3D>> (*ReadAsync)(std::shared_ptr<IIvraFile> file, ModelFolder folder,
                                           std::optional<ModelOrigin> origin, std::stop_token token);
};

/// In the order in which a folder's files are read.
std::span<const ModelFormat> ModelFormats();

}  // namespace Ivra::HelixPlugin3D
