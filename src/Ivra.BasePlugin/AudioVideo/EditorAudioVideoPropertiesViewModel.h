#pragma once
#include "Ivra.Common/Editor/EditorPropertiesViewModelBase.h"

namespace Ivra::BasePlugin {

/// When the playback controls are shown.
enum class AudioVideoEditorControlsBehavior { Auto, Hide, AlwaysVisible };
constexpr auto NamesOf(AudioVideoEditorControlsBehavior) {
  using enum AudioVideoEditorControlsBehavior;
  return EnumNames<AudioVideoEditorControlsBehavior>(
      {{Auto, "Auto"}, {Hide, "Hide"}, {AlwaysVisible, "AlwaysVisible"}});
}

/// How a film or a song plays, in the universe editor. Shows "no" for what is not set, though a film in the background
/// then loops.
class EditorAudioVideoPropertiesViewModel : public Ivra::Common::EditorPropertiesViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor makes it.")
  IVRA_READONLY_PROPERTY(QString, SectionTitle, sectionTitle)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, Controls, controls, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, Mute, mute, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::SettingViewModel*, Loop, loop, nullptr)

 public:
  static constexpr auto View = "qrc:/Ivra/BasePlugin/AudioVideo/EditorAudioVideoPropertiesView.qml";

 private:
  void OnInitialize(const std::shared_ptr<ICoreItemEditor>& editor) override;
};

}  // namespace Ivra::BasePlugin
