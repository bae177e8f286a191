#include "Ivra.UI/Items/DefaultActions.h"

#include "Ivra.UI/Items/InkActions.h"

namespace Ivra::UI {

void EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& /*more*/) {
  // One line an action, in the order of the menu: ink, share, duplicate, favourites, capture; then save as and open.
  EnsureInkAction(instance);
}

}  // namespace Ivra::UI
