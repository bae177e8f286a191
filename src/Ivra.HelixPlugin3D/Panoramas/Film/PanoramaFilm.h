#pragma once
#include "Ivra.HelixPlugin3D/Navigation/SceneNavigation.h"
#include "Ivra.Media/Controls/MediaControlViewModel.h"

namespace Ivra::HelixPlugin3D {

/// The film of a panorama. It plays as any film does, by the panorama's settings, and is looked around in.
class PanoramaFilm : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::Media::MediaControlViewModel*, Control, control)
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::SceneNavigation*, Navigation, navigation)

 public:
  bool IsPlaying() const { return _state == Media::PlayerState::Playing; }
  bool HasFailed() const { return _state == Media::PlayerState::Error; }

 private:
  void OnInitialize() override;
  void OnCleanup() override { _state = Media::PlayerState::None; }
  void follow(Media::Playback& playback);
  void storePosition();

  Media::PlayerState _state = Media::PlayerState::None;
};

}  // namespace Ivra::HelixPlugin3D
