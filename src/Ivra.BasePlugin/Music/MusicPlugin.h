#pragma once
#include "Ivra.BasePlugin/AudioVideo/AudioVideoPluginBase.h"

namespace Ivra::BasePlugin {

/// Songs and other sound, shown by their cover.
class MusicPlugin final : public AudioVideoPluginBase {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Music.MusicPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
