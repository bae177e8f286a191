#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

/// The sub-menu "ink": drawing by touch, nine colours, three pens and the eraser, which change the current ink.
/// It is offered where the item or its universe sets "actions.ink.disabled" to false, unless the item sets it to true.
void EnsureInkAction(IWorkspaceItemInstance& instance);

}  // namespace Ivra::UI
