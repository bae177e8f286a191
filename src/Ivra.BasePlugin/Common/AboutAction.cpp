#include "Ivra.BasePlugin/Common/AboutAction.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

std::shared_ptr<Core::MenuAction> EnsureAboutAction(IWorkspaceItemInstance& instance, const QString& key,
                                                    const QString& label, std::function<void()> show) {
  return instance.EnsureAction(key, [&](MenuAction& action) {
    action.SetLabel(label);
    action.SetIcon(Glyphs::About);
    action.FollowsMetadata = false;
    action.OnAction([&instance, &action, show] {
      Logger("AboutActionViewModelBase").UIAction("ShowInfo", DetailsOf(instance));
      show();
      action.GoBackOrCloseMenu();
    });
  });
}

}  // namespace Ivra::BasePlugin
