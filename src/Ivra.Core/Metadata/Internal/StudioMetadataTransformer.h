#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"

/// The switches that set a universe up for filming, each a shorthand for a handful of values.
namespace Ivra::Core::StudioMetadataTransformer {

/// How a switch's key begins in a loaded JSON file, where other keys are never switches.
inline constexpr QStringView Key = u"studio";

/// The values for which the switch stands. Empty for a key that is no switch, and for a switch that is off.
MetadataContainer::Entries Transform(const QString& key, const Json& value);

}  // namespace Ivra::Core::StudioMetadataTransformer
