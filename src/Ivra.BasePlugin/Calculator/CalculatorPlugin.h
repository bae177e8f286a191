#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

class CalculatorExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A folder "Sums.calculator". It needs no content.
class CalculatorPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Calculator.CalculatorPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
