/*
 * Keeps the last sender and signature values in one JSON file, which is read and written in the
 * background.
 */
#include "Ivra.WebVisualizerPlugin/Mail/WebVisualizerDataStore.h"

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

FilePath dataFile() {
  return SharedComputer::UntilBoardCloses(ApplicationData::LocalCacheFolder()) / "webVisualizer.json";
}

}  // namespace

Task<> WebVisualizerDataStore::SaveDataAsync(WebVisualizerData data) {
  // Returns before the file is touched, even if there are signature values to store.
  if (data.Email.value_or("").isEmpty()) co_return;
  const QByteArray text = PrintJson(ToJson(data, {.Omit = JsonOmit::Nulls}));
  // The work takes its own copy of the finished text and needs nothing of `data`.
  co_await RunInBackground([text] { Disk::WriteSafely(dataFile(), text); });
}

Task<WebVisualizerData> WebVisualizerDataStore::GetDataAsync() {
  // A file that cannot be read or parsed is logged and gives an empty result, so the form can
  // still open.
  return RunInBackground([] {
    try {
      if (Disk::Exists(dataFile())) return FromJson<WebVisualizerData>(ParseJson(Disk::ReadAll(dataFile())));
    } catch (const Exception&) {
      Logger("WebVisualizerDataStore").Warn("What the last mail share stored is lost.", std::current_exception());
    }
    return WebVisualizerData();
  });
}

}  // namespace Ivra::WebVisualizerPlugin
