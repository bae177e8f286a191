#include "Ivra.Core/Metadata/DataContainerExtensions.h"

#include "Ivra.Core/Metadata/PatterMatcher.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Core {

Task<JsonObject> ReadJsonObjectAsync(std::shared_ptr<IIvraFile> file) {
  if (const std::optional<FilePath> path = file->DiskPath())  // One trip instead of two.
    co_return co_await ReadDisk(*path, [path] { return ParseJsonObject(Disk::ReadAll(*path)); });
  const QByteArray bytes = co_await file->ReadBytesAsync();
  co_return co_await RunInBackground([bytes] { return ParseJsonObject(bytes); });
}

std::vector<std::exception_ptr> DropMalformedPatterns(JsonObject& content) {
  std::vector<std::exception_ptr> faults;
  for (const auto& [name, value] : JsonObject(content)) {
    try {
      if (name.startsWith(u'/')) std::ignore = PatterMatcher(name);
    } catch (const Exception&) {
      faults.push_back(std::current_exception());
      content.Remove(name);
    }
  }
  return faults;
}

}  // namespace Ivra::Core
