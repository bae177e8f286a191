#pragma once
#include "Ivra.BasePlugin/AudioVideo/AudioVideoExtensionBase.h"

namespace Ivra::BasePlugin {

class VideoExtension final : public AudioVideoExtensionBase, public Media::IPlayableVideo, public Sdk::IMediaExtension {
 public:
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetFrameAtPosition(std::optional<Milliseconds> position,
                                                            std::stop_token token) override;
};

}  // namespace Ivra::BasePlugin
