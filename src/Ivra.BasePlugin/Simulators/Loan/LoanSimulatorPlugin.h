#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

class LoanSimulatorExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A folder "House.simupret": what a loan costs.
class LoanSimulatorPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Simulators.Loan.LoanSimulatorPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
