#pragma once
#include "Ivra.Core/Actions/MenuAction.h"

namespace Ivra::ActivitiesPlugin {

/// The action that hands an item to somebody in the audience, who then presents it, and takes it back. It wears their
/// initials meanwhile. Null for an item that nobody can steer from afar.
std::shared_ptr<MenuAction> CreatePresenterAction(const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance);

}  // namespace Ivra::ActivitiesPlugin
