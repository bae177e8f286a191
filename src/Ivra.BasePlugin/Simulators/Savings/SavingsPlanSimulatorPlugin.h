#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

class SavingsPlanSimulatorExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A folder "Pension.simuinvest": how savings grow.
class SavingsPlanSimulatorPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Simulators.Savings.SavingsPlanSimulatorPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
