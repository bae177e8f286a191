#include "Ivra.BasePlugin/Common/AboutAction.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::BasePlugin {

std::shared_ptr<Core::MenuAction> EnsureAboutAction(IWorkspaceItemInstance& instance, const QString& dataKey,
                                                    const QString& label, const QString& icon) {
  return instance.EnsureAction(dataKey, [&](MenuAction& action) {
    action.SetLabel(label);
    action.SetIcon(icon);
    action.FollowsMetadata = false;
    action.OnAction([&instance, &action, dataKey] {
      Logger("AboutActionViewModelBase").UIAction("ShowInfo", DetailsOf(instance));
      instance.Data().SetValue(dataKey, true);
      action.GoBackOrCloseMenu();
    });
  });
}

}  // namespace Ivra::BasePlugin
