#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::HelixPlugin3D {

// A cube in a ring of two arrows' width, crossed by a bar.
const char Stop3dObjectNavigationIcon[] =
    "M 64 30 L 94 47 L 94 81 L 64 98 L 34 81 L 34 47 Z M 64 35 L 41 48 L 64 61 L 87 48 Z M 38.5 52 L 38.5 78.5 "
    "L 61.8 91.8 L 61.8 65.3 Z M 66.2 65.3 L 66.2 91.8 L 89.5 78.5 L 89.5 52 Z M 28 33 L 33 28 L 100 95 L 95 100 Z";

void EnsureStopNavigationAction(IWorkspaceItemInstance& instance, const QString& icon) {
  instance.EnsureAction("stopNavigation", [&](MenuAction& action) {
    action.SetIcon(icon);
    action.DefaultLocation = ActionLocation::Shortcut;
    action.FollowsMetadata = false;
    const auto follow = [&action, &data = instance.Data()] {
      action.SetIsVisible(data.GetValue(NavigationKey, 0) == 1);
    };
    action.Listening += instance.Data().ValueChanged.Subscribe([follow](const QString&) { follow(); });
    follow();
    action.OnAction([&instance] {
      Logger("StopNavigationActionViewModelBase").UIAction("Navigation.Stop", Core::DetailsOf(instance));
      instance.Data().ChangeValue(NavigationKey, 0);
    });
  });
}

}  // namespace Ivra::HelixPlugin3D
