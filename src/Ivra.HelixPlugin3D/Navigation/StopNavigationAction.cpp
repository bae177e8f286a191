/*
 * Offers menu actions that switch the navigation through the instance's data alone. A press writes
 * the navigation value; whoever listens to the data, such as `SceneNavigation`, acts on it. The
 * actions listen as well and take their look from that value, so they are also right when
 * something else has changed it.
 */
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"

#include <QScopedValueRollback>

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::HelixPlugin3D {

// A cube in a ring of two arrows' width, crossed by a bar.
const char Stop3dObjectNavigationIcon[] =
    "M 64 30 L 94 47 L 94 81 L 64 98 L 34 81 L 34 47 Z M 64 35 L 41 48 L 64 61 L 87 48 Z M 38.5 52 L 38.5 78.5 "
    "L 61.8 91.8 L 61.8 65.3 Z M 66.2 65.3 L 66.2 91.8 L 89.5 78.5 L 89.5 52 Z M 28 33 L 33 28 L 100 95 L 95 100 Z";

// A panorama's band with an arrow to both sides above it, and the same crossed by a bar.
#define PANORAMA                                                                                                 \
  "m 40.494141 54.287109 -8.695313 8.6875 8.689453 8.689453 2.828125 -2.830078 -3.83789 -3.83789 49.042968 0 "   \
  "-3.84375 3.83789 2.826172 2.830078 8.697266 -8.6875 -8.689453 -8.689453 -2.828125 2.828125 3.878906 3.88086 " \
  "-49.125 0 3.884766 -3.88086 -2.828125 -2.828125 z M 26.818 44.305 c 8.597 4.144 22.086 6.639 37.187 6.639 "   \
  "15.1 0 28.583 -2.493 37.176 -6.636 l 0 37.381 C 92.583 77.544 79.094 75.05 63.994 75.05 c -15.101 0 -28.584 " \
  "2.493 -37.176 6.636 l 0 -37.381 M 105.182 36.83 C 99.581 42.696 83.264 46.944 64.006 46.944 44.748 46.944 "   \
  "28.43 42.696 22.818 36.83 l 0 52.334 c 5.601 -5.865 21.917 -10.113 41.176 -10.113 19.257 0 35.575 4.248 "     \
  "41.187 10.113 l 0 -52.334 0.001 0 z"
// The macro lets both icons share one path: adjacent literals are joined, and the second icon only
// appends the bar.
const char PanoramaIcon[] = PANORAMA;
const char StopPanoramaNavigationIcon[] = PANORAMA " M 27.4 32 L 32 27.4 L 100.6 96 L 96 100.6 Z";
#undef PANORAMA

void WriteNavigation(MetadataContainer& data, bool isOn) {
  // Puts the modified flag back to what it was when the function returns, so that looking around
  // doesn't count as an edit of the project. It has to be created before the value changes.
  const QScopedValueRollback isModified(data.Modified);
  data.ChangeValue(NavigationKey, isOn ? 1 : 0);
}

void EnsureStopNavigationAction(IWorkspaceItemInstance& instance, const QString& icon) {
  instance.EnsureAction("stopNavigation", [&](MenuAction& action) {
    action.SetIcon(icon);
    action.DefaultLocation = ActionLocation::Shortcut;
    action.FollowsMetadata = false;
    // Holds references to the action and the data, not to this function's locals, because the
    // subscription keeps a copy that runs later. Both have to outlive the subscription.
    const auto follow = [&action, &data = instance.Data()] {
      action.SetIsVisible(data.GetValue(NavigationKey, 0) == 1);
    };
    action.Listening += instance.Data().ValueChanged.Subscribe([follow](const QString&) { follow(); });
    // The subscription reports later changes only, so the present value has to be applied once by
    // hand.
    follow();
    // Writes the value and leaves the action itself alone: the change comes back through `follow`,
    // which hides it.
    action.OnAction([&instance] {
      Logger("StopNavigationActionViewModelBase").UIAction("Navigation.Stop", Core::DetailsOf(instance));
      WriteNavigation(instance.Data(), false);
    });
  });
}

void EnsureVideo360Action(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("video360", [&](MenuAction& action) {
    action.DefaultLocation = ActionLocation::Shortcut;
    action.FollowsMetadata = false;
    action.SetIsToggle(true);
    const auto follow = [&action, &data = instance.Data()] {
      action.SetIsChecked(data.GetValue(NavigationKey, 0) == 1);
      // Reads the check mark that the line before has set, so the order matters: a value of 1
      // gives the crossed icon, anything else the plain one.
      action.SetIcon(action.IsChecked() ? StopPanoramaNavigationIcon : PanoramaIcon);
    };
    action.Listening += instance.Data().ValueChanged.Subscribe([follow](const QString&) { follow(); });
    follow();
    action.OnAction([&action, &instance] {
      Logger("Video360ActionViewModel").UIAction("Video360", Core::DetailsOf(instance));
      // Asks for the opposite of what is shown. Unchecked, it writes 1, and `follow` then sets the
      // check mark and the crossed icon; the next press writes 0.
      WriteNavigation(instance.Data(), !action.IsChecked());
    });
  });
}

}  // namespace Ivra::HelixPlugin3D
