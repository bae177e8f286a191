#pragma once
#include "Ivra.Sdk/Plugins/IItemActionPlugin.h"

namespace Ivra::ActivitiesPlugin {

/// Lets the presenter put any item of the board before the audience.
class ActivitiesItemActionsPlugin final : public Sdk::IItemActionPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.ActivitiesItemActionsPlugin";

  Actions CreateActions(const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance) override;
};

}  // namespace Ivra::ActivitiesPlugin
