#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

class ScaleRulerExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A folder "Ruler.scaleruler": stuck on a plan, it reads real lengths off it.
class ScaleRulerPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.ScaleRuler.ScaleRulerPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
