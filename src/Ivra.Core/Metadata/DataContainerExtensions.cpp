#include "Ivra.Core/Metadata/DataContainerExtensions.h"

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Core {

Task<JsonObject> ReadJsonObjectAsync(std::shared_ptr<IIvraFile> file) {
  const QByteArray bytes = co_await file->ReadBytesAsync();
  co_return co_await RunInBackground([bytes] { return ParseJsonObject(bytes); });
}

Task<> SetJsonObjectAsync(std::shared_ptr<MetadataContainer> container, std::shared_ptr<IIvraFile> file) {
  container->SetJsonObject(co_await ReadJsonObjectAsync(std::move(file)));
}

}  // namespace Ivra::Core
