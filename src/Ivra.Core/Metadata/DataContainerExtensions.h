#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// Parses on the pool. Fails for a file that cannot be read or holds no JSON object.
Task<JsonObject> ReadJsonObjectAsync(std::shared_ptr<IIvraFile> file);

/// `SetJsonObject` with the file's content. If it fails, the container is as it was.
Task<> SetJsonObjectAsync(std::shared_ptr<MetadataContainer> container, std::shared_ptr<IIvraFile> file);

}  // namespace Ivra::Core
