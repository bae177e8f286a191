#pragma once
#include <optional>

#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/Krpano.h"

// Both are for any thread.
namespace Ivra::HelixPlugin3D::KrpanoSerializer {

/// Unknown elements and attributes are passed over. Anything else that is wrong fails the whole tour, with an
/// `InvalidDataException` that says where and why, in the user's words. Nothing for a document that says it is none.
std::optional<Krpanos::Krpano> Deserialize(const QString& document);

/// Gives a document that reads back to the same tour.
QString Serialize(const Krpanos::Krpano& tour);

}  // namespace Ivra::HelixPlugin3D::KrpanoSerializer
