#pragma once
#include <QIODevice>
#include <stop_token>

#include "Ivra.HelixPlugin3D/Obj3D/Readers/Object3D.h"

namespace Ivra::HelixPlugin3D {

/// The parts of a 3D Studio file (".3ds"). For the pool. What is damaged fails with `InvalidDataException`, in the
/// user's words.
std::vector<Object3D> ReadStudio(QIODevice& device, const std::stop_token& token = {});

}  // namespace Ivra::HelixPlugin3D
