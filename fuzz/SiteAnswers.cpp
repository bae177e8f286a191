// What a site's older interface answers, on its way into the local copy.
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.SharePointPlugin/V1/SharePointStoreDataMapper.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::SharePointPlugin;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // The one field mapping that every entry below is read with.
  static const JsonObject fields{{"Price", "product.price"}};
  const std::optional<Json> answer = Framework::TryParseJson(Fuzz::BytesOf(data, size));
  if (!answer) return 0;
  Fuzz::TryTo([&] { CloudItemFromJsonOData((*answer)["RootFolder"], CloudStoreItemType::Folder); });
  // Null when "value" is no array, and the loop then runs over an empty one. Each entry has its
  // own TryTo, so a broken one does not hide those after it.
  const JsonArray* const entries = (*answer)["value"].AsArray();
  for (const Json& entry : entries ? *entries : JsonArray())
    Fuzz::TryTo([&] { std::ignore = CloudFolderItemFromJsonOData(entry, fields); });
  return 0;
}
