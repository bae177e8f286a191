#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

// Neither knows a player: they write and watch the instance's data (Items/MediaData.h).
namespace Ivra::Media {

/// A shortcut that shows what a press will do. Whoever plays removes the stored state when it is cleaned up.
void EnsurePlayPauseAction(IWorkspaceItemInstance& instance);

void EnsureLoopAction(IWorkspaceItemInstance& instance);

}  // namespace Ivra::Media
