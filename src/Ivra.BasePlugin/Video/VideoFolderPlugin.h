#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A folder "….video": its films and songs play one after another, in one item.
class VideoFolderPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Video.VideoFolderPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
