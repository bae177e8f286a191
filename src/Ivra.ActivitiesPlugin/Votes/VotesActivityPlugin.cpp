#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"

#include "Ivra.ActivitiesPlugin/Votes/VotesActivityViewModel.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::ActivitiesPlugin {

void VotesActivityPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "VotesActivity";
  kind.Icon = "M4 20 V11 H8 V20 Z M10 20 V4 H14 V20 Z M16 20 V8 H20 V20 Z";  // A bar chart.
  kind.Preview = "qrc:/Ivra/ActivitiesPlugin/Assets/img/VotesActivityPreview.svg";
  kind.SetExtension<VotesActivityExtension, VotesActivityViewModel>(
      "qrc:/Ivra/ActivitiesPlugin/Votes/VotesActivityView.qml");
}

void VotesActivityExtension::Setup(Item& item) {
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
  item.InitialAspectRatio = 1.5;
  item.CanDuplicate = true;
  item.CanHostPinnedItems = false;
}

}  // namespace Ivra::ActivitiesPlugin
