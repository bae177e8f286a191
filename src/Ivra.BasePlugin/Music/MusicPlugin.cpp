#include "Ivra.BasePlugin/Music/MusicPlugin.h"

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/AudioVideo/EditorAudioVideoPropertiesViewModel.h"
#include "Ivra.BasePlugin/Music/MusicExtension.h"

namespace Ivra::BasePlugin {

void MusicPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Music";
  kind.Icon = AudioVideoIcon;
  kind.CanImportFromUri = true;
  kind.SetExtension<MusicExtension, AudioVideoViewModel>(AudioVideoView);
  kind.EditorPropertiesView =
      Sdk::ViewInfo::Of<EditorAudioVideoPropertiesViewModel>(EditorAudioVideoPropertiesViewModel::View);
  kind.AddIdentifier(ResourceStoreType::File, {"mp3", "wav", "flac", "ogg"});
}

}  // namespace Ivra::BasePlugin
