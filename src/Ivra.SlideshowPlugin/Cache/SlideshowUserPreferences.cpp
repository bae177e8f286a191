#include "Ivra.SlideshowPlugin/Cache/SlideshowUserPreferences.h"

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::SlideshowPlugin {

SlideshowUserPreferences::SlideshowUserPreferences(const FilePath& cacheFolder) : _file(cacheFolder / FileName) {
  try {
    if (Disk::Exists(_file))
      Orientation = _stored = FromJson<int>(ParseJsonObject(Disk::ReadAll(_file))["Orientation"]);
  } catch (const Exception&) {
    Logger("ImportSlideshowFileAction").Warn("Failed to read user.json at " + cacheFolder.Name());
  }
}

Task<> SlideshowUserPreferences::SaveAsync() {
  if (std::exchange(_stored, Orientation) == Orientation) return CompletedTask();
  return RunInBackground([file = _file, orientation = Orientation] {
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
