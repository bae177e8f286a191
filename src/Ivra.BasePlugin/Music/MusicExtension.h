#pragma once
#include "Ivra.BasePlugin/AudioVideo/AudioVideoExtensionBase.h"

namespace Ivra::BasePlugin {

/// Has the shape of its cover, and is square without one.
class MusicExtension final : public AudioVideoExtensionBase, public Media::IPlayableMusic {
 public:
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  std::shared_ptr<Core::ImageInfo> Cover() const override { return _cover; }

 private:
  std::shared_ptr<Core::ImageInfo> _cover;
};

}  // namespace Ivra::BasePlugin
