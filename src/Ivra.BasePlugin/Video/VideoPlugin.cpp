#include "Ivra.BasePlugin/Video/VideoPlugin.h"

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/AudioVideo/EditorAudioVideoPropertiesViewModel.h"
#include "Ivra.BasePlugin/Video/VideoExtension.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void VideoPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Video";
  kind.Icon = AudioVideoIcon;
  kind.CanImportFromUri = true;
  kind.SetExtension<VideoExtension, AudioVideoViewModel>(AudioVideoView);
  kind.EditorPropertiesView =
      Sdk::ViewInfo::Of<EditorAudioVideoPropertiesViewModel>(EditorAudioVideoPropertiesViewModel::View);
  kind.AddIdentifier(ResourceStoreType::File, {"wmv", "mp4", "m4v", "avi", "mpg", "mov", "mpeg", "ts", "flv"});
}

Task<std::shared_ptr<Core::ImageInfo>> VideoPlugin::RenderAsync(InstancePage page, std::stop_token token) {
  const auto video = page.Instance->Item()->Extension<Media::IPlayableVideo>();
  if (!video) throw ArgumentException(page.Instance->Item()->ToString() + " is no film.");
  const auto stored = page.Find();
  const auto frame =
      co_await video->GetFrameAtPosition(stored ? Media::ReadPosition(stored->Data()) : std::nullopt, token);
  const int orientation = page.Instance->Orientation();
  if (!frame || orientation == 0) co_return frame;
  co_return co_await ImageService::GetInfoAsync(co_await frame->GetSoftwareBitmapAsync({}, orientation));
}

}  // namespace Ivra::BasePlugin
