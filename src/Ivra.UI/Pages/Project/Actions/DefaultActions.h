#pragma once
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

/// The application's own actions, which every item but a sticker is offered as far as its kind and the settings allow.
/// Those of the ring are ensured on the instance, and outlive its board item; the children of `more` are made for each
/// board item.
void EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& more);

}  // namespace Ivra::UI
