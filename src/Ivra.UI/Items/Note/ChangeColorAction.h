#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI::Items {

/// The sub-menu of a note's colours. It shows the current one, and the first for a colour that it does not offer.
void EnsureChangeColorAction(IWorkspaceItemInstance& note);

}  // namespace Ivra::UI::Items
