#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::UI::Items {

class ActivitiesLinkExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// The card that invites the audience to the running session. It closes itself when there is none.
class ActivityLinkPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.UI.Items.ActivitiesLink.ActivityLinkPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::UI::Items
