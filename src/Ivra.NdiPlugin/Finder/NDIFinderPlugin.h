#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::NdiPlugin {

/// A folder "….ndi": the sources on the network, as tiles that open viewers.
class NDIFinderPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.NdiPlugin.Items.Finder.NDIFinderPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::NdiPlugin
