#include "Ivra.BasePlugin/AudioVideo/EditorAudioVideoPropertiesViewModel.h"

#include "Ivra.BasePlugin/AudioVideo/BooleanSetMetadataEditor.h"
#include "Ivra.BasePlugin/Video/VideoExtension.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void EditorAudioVideoPropertiesViewModel::OnInitialize(const std::shared_ptr<ICoreItemEditor>& editor) {
  using enum AudioVideoEditorControlsBehavior;
  const auto flag = [&](const char* key) { return CreateMetadataEditor<bool>(editor, key, false); };
  const auto controls = std::make_shared<BooleanSetMetadataEditor<AudioVideoEditorControlsBehavior>>(Auto);
  controls->Map(AlwaysVisible, flag("video.controls.alwaysvisible"));
  controls->Map(Hide, flag("video.controls.hide"));

  const bool isVideo = editor->Item()->Extension<VideoExtension>() != nullptr;
  SetSectionTitle(Res::Get(isVideo ? "Editor.AudioVideo.VideoTitle" : "Editor.AudioVideo.AudioTitle"));
  SetControls(Add(controls, "Editor.AudioVideo.Controls"));
  SetMute(Add(flag("video.mute"), "Editor.AudioVideo.Mute"));
  SetLoop(Add(flag("video.loop"), "Editor.AudioVideo.Loop"));
}

}  // namespace Ivra::BasePlugin
