#pragma once
#include "Ivra.Core/Actions/MenuAction.h"

namespace Ivra::ActivitiesPlugin {

/// The action by which an item on the board becomes a choice of the vote that runs, or leaves it. It shows while there
/// is a vote, and room for one more choice. Null for an item on which nobody can vote.
std::shared_ptr<MenuAction> CreateVoteAction(const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance);

}  // namespace Ivra::ActivitiesPlugin
