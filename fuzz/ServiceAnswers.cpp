// What the services behind web links, Power BI and the search for the user's CRMs answer.
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.WebVisualizerPlugin/Service/WebExportClient.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::WebVisualizerPlugin;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Input that is not JSON ends here; the rest tests only how parsed values become types.
  const std::optional<Json> answer = TryParseJson(Fuzz::BytesOf(data, size));
  if (!answer) return 0;
  Fuzz::TryTo([&] {
    const WebExportClient client(QUrl("https://share.example.org/"));
    // The address depends on what the service answered. An empty one counts as a refusal, and any
    // other must use https.
    const QUrl upload = client.UploadAddressOf(FromJson<ExportProjectResponse>(*answer));
    if (!upload.isEmpty() && upload.scheme() != u"https") qFatal("Projects would go over an open line.");
  });
  Fuzz::TryTo([&] { FromJson<ExportProjectLink>(*answer); });
  // One list is read as two unrelated types, each in its own TryTo, so a failure in the first does
  // not skip the second.
  const Json& list = (*answer)["value"];
  Fuzz::TryTo([&] { std::ignore = TryFromJson<std::vector<BasePlugin::PowerBIReport>>(list); });
  Fuzz::TryTo([&] { std::ignore = TryFromJson<std::vector<DynamicsCrmPlugin::DynamicsInstance>>(list); });
  return 0;
}
