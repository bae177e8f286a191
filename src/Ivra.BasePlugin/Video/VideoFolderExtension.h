#pragma once
#include "Ivra.BasePlugin/AudioVideo/AudioVideoExtensionBase.h"

namespace Ivra::BasePlugin {

/// The folder's own settings hold for the whole list, not those of its entries.
class VideoFolderExtension final : public AudioVideoExtensionBase {
 public:
  void Setup(Core::Item& item) override;
  /// One entry that cannot be prepared fails the folder.
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;
  Media::MediaSources Sources() override;

 private:
  std::vector<std::shared_ptr<Core::Item>> playableItems() const;
};

}  // namespace Ivra::BasePlugin
