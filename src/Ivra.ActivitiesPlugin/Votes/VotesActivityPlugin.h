#pragma once
#include "Ivra.ActivitiesPlugin/Common/IActivityExtension.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::ActivitiesPlugin {

class VotesActivityExtension final : public Sdk::IItemExtension,
                                     public Sdk::IPluginItemExtension,
                                     public IActivityExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A board on which the audience votes on other items.
class VotesActivityPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.Items.Votes.VotesActivityPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::ActivitiesPlugin
