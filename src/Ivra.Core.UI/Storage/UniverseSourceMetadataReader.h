#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Core::UI::UniverseSourceMetadataReader {

/// What the root folder of a source says for all its universes: values, backgrounds, selector documents and standby
/// videos. Null where it says nothing. A file that cannot be read is logged, and costs only its values.
Task<std::shared_ptr<MetadataContainer>> ReadSourceMetadataAsync(std::shared_ptr<IIvraFolder> root);

}  // namespace Ivra::Core::UI::UniverseSourceMetadataReader
