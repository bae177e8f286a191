#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

class CalculatorExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  QString ExtensionIcon() const override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;
};

/// A folder "Sums.calculator". It needs no content.
class CalculatorPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Calculator.CalculatorPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
