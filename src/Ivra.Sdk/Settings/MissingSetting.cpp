#include "Ivra.Sdk/Settings/MissingSetting.h"

#include "Ivra.Framework/Core/DiscreetLog.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Sdk {

void LogMissingSetting(QStringView key) {
  const FilePath file = Platform::ApplicationData::LocalCacheFolder() / "settings.json";
  DiscreetLog::Write("Settings", Framework::LogEntryLevel::Warn,
                     Format("No settings have \"{0}\". Add it to {1}, and start Kova anew.", key, file.ToString()));
}

}  // namespace Ivra::Sdk
