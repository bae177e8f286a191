#pragma once
#include <QIODevice>
#include <stop_token>

#include "Ivra.HelixPlugin3D/Obj3D/Readers/Object3D.h"

namespace Ivra::HelixPlugin3D {

/// The parts of a 3D Studio file (".3ds"). For the pool. What is damaged fails with `InvalidDataException`, in the
/// user's words. Without an `origin`, the file's first face decides on one.
std::vector<Object3D> ReadStudio(QIODevice& device, std::optional<ModelOrigin> origin = {},
                                 const std::stop_token& token = {});

}  // namespace Ivra::HelixPlugin3D
