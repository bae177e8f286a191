#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

/// The user's way to the log files. Where there is none yet, both fail with words for the user.
namespace Ivra::UI::ApplicationTracesHelper {

/// The file to share.
Task<FilePath> GetTracesFileAsync();
/// In the desktop's file manager.
Task<> OpenTracesFolderAsync();

}  // namespace Ivra::UI::ApplicationTracesHelper
