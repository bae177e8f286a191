#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

// These actions know no player: they write and watch the instance's data (Items/MediaData.h).
namespace Ivra::Media {

/// Adds a shortcut that plays or pauses, and shows which of these a press will do. It goes by the player's state in the
/// instance's data, which whoever plays has to remove in the end.
void EnsurePlayPauseAction(IWorkspaceItemInstance& instance);

void EnsureLoopAction(IWorkspaceItemInstance& instance);

}  // namespace Ivra::Media
