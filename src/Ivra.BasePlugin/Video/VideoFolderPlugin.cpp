#include "Ivra.BasePlugin/Video/VideoFolderPlugin.h"

#include "Ivra.BasePlugin/AudioVideo/AudioVideoPluginBase.h"
#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/Video/VideoFolderExtension.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void VideoFolderPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Videos";
  kind.Icon = Glyphs::VideoFolder;
  kind.NumbersChildren = true;
  kind.SetExtension<VideoFolderExtension, AudioVideoViewModel>(AudioVideoView);
  kind.AddIdentifier(ResourceStoreType::Directory, {"video"});
}

}  // namespace Ivra::BasePlugin
