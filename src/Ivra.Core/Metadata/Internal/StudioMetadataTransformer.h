#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"

/// The switches that set a universe up for filming, each a shorthand for a handful of values.
namespace Ivra::Core::StudioMetadataTransformer {

/// In a loaded JSON file, only the keys that begin so are switches.
inline constexpr QStringView Key = u"studio";

/// Empty for a key that is no switch, and for a switch that is off.
MetadataContainer::Entries Transform(const QString& key, const Json& value);

}  // namespace Ivra::Core::StudioMetadataTransformer
