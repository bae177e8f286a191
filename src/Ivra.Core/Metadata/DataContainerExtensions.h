#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// The JSON object in the file, parsed on the pool. Fails where the file cannot be read or holds no object.
Task<JsonObject> ReadJsonObjectAsync(std::shared_ptr<IIvraFile> file);

/// Takes the members out whose path pattern is malformed: a container would take nothing of a file that holds one.
/// Gives what is wrong with each.
std::vector<std::exception_ptr> DropMalformedPatterns(JsonObject& content);

}  // namespace Ivra::Core
