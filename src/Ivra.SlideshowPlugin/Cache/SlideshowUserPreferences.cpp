#include "Ivra.SlideshowPlugin/Cache/SlideshowUserPreferences.h"

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::SlideshowPlugin {
namespace {

int loadOrientation(const FilePath& file) try {
  return Disk::Exists(file) ? FromJson<int>(ParseJsonObject(Disk::ReadAll(file))["Orientation"]) : 0;
} catch (const Exception&) {
  Logger("ImportSlideshowFileAction").Warn("Failed to read user.json at " + file.Parent().Name());
  return 0;
}

}  // namespace

Task<> SlideshowUserPreferences::LoadAsync() {
  const auto self = shared_from_this();
  const FilePath file = co_await _folder / FileName;
  Orientation = _stored = co_await RunInBackground([file] { return loadOrientation(file); });
}

Task<> SlideshowUserPreferences::SaveAsync() {
  const auto self = shared_from_this();
  const FilePath file = co_await _folder / FileName;
  if (std::exchange(_stored, Orientation) == Orientation) co_return;
  co_await RunInBackground([file, orientation = Orientation] {
    if (orientation == 0) {
      Disk::Delete(file);
      QDir().rmdir(file.Parent().ToString());  // That of a folder of pictures holds nothing else.
      return;
    }
    Disk::CreateFolder(file.Parent());
    Disk::WriteSafely(file, PrintJson(JsonObject{{"Orientation", orientation}}));
  });
}

}  // namespace Ivra::SlideshowPlugin
