// What a drive's service answers, on its way into the local copy.
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::Cloud::Core::MS;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QByteArray bytes = Fuzz::BytesOf(data, size);
  // An error's body need not be JSON, so this comes before the parsing that may end the run.
  Fuzz::TryTo([&] { std::ignore = GraphException::Of(404, bytes); });
  const std::optional<Json> answer = TryParseJson(bytes);
  if (!answer) return 0;
  Fuzz::TryTo([&] {
    const auto page = FromJson<DriveItemDeltaPage>(*answer);
    // Has an attempt of its own, because a page without a usable token must still be converted
    // below.
    Fuzz::TryTo([&] { std::ignore = GetDeltaToken(page); });
    ToData(page, "drive", "root");
    for (const DriveItem& item : page.Value) ToData(item, "drive");
  });
  // The same answer is read as every other type too, whether or not it fits.
  Fuzz::TryTo([&] { ToData(FromJson<Drive>(*answer)); });
  Fuzz::TryTo([&] { FromJson<GraphPage<Site>>(*answer); });
  Fuzz::TryTo([&] { FromJson<AsyncOperationStatus>(*answer); });
  return 0;
}
