#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

/// The application's own folders: three sisters under one root in the user's data. Each is made when asked for.
namespace Ivra::Platform::ApplicationData {

FilePath Root();

/// What must last: projects, sessions, settings.
FilePath LocalFolder();
/// What can be made again: previews, copies of cloud files, logs.
FilePath LocalCacheFolder();
/// What may be gone at the next start.
FilePath TemporaryFolder();

/// What an administrator sets for all users, as a rule "/etc/xdg/Kova". It need not exist, and is never made.
FilePath SharedLocalFolder();

}  // namespace Ivra::Platform::ApplicationData

namespace Ivra {
namespace ApplicationData = Platform::ApplicationData;
}
