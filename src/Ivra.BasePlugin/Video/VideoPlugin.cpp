#include "Ivra.BasePlugin/Video/VideoPlugin.h"

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/Video/VideoExtension.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void VideoPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Video";
  kind.CanImportFromUri = true;
  kind.SetExtension<VideoExtension, AudioVideoViewModel>(AudioVideoView);
  kind.AddIdentifier(ResourceStoreType::File, {"wmv", "mp4", "m4v", "avi", "mpg", "mov", "mpeg", "ts", "flv"});
}

Task<std::shared_ptr<Core::ImageInfo>> VideoPlugin::RenderAsync(InstancePage page, std::stop_token token) {
  const auto video = page.Instance->Item()->Extension<Media::IPlayableVideo>();
  if (!video) throw ArgumentException(page.Instance->Item()->ToString() + " is no film.");
  const auto stored = page.Find();
  co_return co_await video->GetFrameAtPosition(stored ? Media::ReadPosition(stored->Data()) : std::nullopt, token);
}

}  // namespace Ivra::BasePlugin
