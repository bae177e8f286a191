#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

/// The user's way to the log files. Where there is none yet, all fail with words for the user.
namespace Ivra::UI::ApplicationTracesHelper {

/// The file to share.
Task<FilePath> GetTracesFileAsync();
/// Offers that file for sending, and logs the user's action under that name.
Task<> ShareApplicationTracesAsync(QString actionName);
/// In the desktop's file manager.
Task<> OpenTracesFolderAsync();

}  // namespace Ivra::UI::ApplicationTracesHelper
