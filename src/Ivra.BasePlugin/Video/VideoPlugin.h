#pragma once
#include "Ivra.BasePlugin/AudioVideo/AudioVideoPluginBase.h"

namespace Ivra::BasePlugin {

/// Films.
class VideoPlugin final : public AudioVideoPluginBase, public Sdk::ICustomRenderItemPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Video.VideoPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  bool CanRender(const InstancePage&) const override { return true; }
  /// The frame at which the film last stood still.
  Task<std::shared_ptr<Core::ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) override;
};

}  // namespace Ivra::BasePlugin
