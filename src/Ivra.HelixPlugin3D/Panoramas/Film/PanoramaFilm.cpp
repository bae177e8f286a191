/*
 * Plays a panorama's film through a media control whose frames pass through a `SphereProjection`.
 * The film item gives the field of view, the panorama the playback settings. Dragging turns the
 * view by way of `SceneNavigation`, and playback events keep that navigation alive and store the
 * position.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Film/PanoramaFilm.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.HelixPlugin3D/Navigation/StopNavigationAction.h"
#include "Ivra.HelixPlugin3D/Panoramas/Film/SphereProjection.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"

namespace Ivra::HelixPlugin3D {

void PanoramaFilm::OnInitialize() {
  const std::shared_ptr<Item>& panorama = Instance().Item();
  const auto film = panorama->Extension<PanoramaExtension>()->VideoItem();
  const double fieldOfView = Media::PlayableControls::Of(*film).FieldOfView;
  const auto control = MakeShared<Media::MediaControlViewModel>(
      Media::MediaSources{{film->Extension<Media::IPlayableMedia>()}}, Media::PlayableControls::Of(*panorama),
      std::make_shared<SphereProjection>(fieldOfView));
  control->Initialize(SharedInstance());
  SetControl(Own(control));
  SetNavigation(Own(MakeShared<SceneNavigation>(
      SharedInstance(), [this](QPointF step, bool isInertial) { Control()->Rotate(step, isInertial); })));
  EnsureVideo360Action(Instance());
  // Subscribes before the start, so that the first changes of state aren't missed.
  follow(control->Playback());
  control->Start();
}

void PanoramaFilm::follow(Media::Playback& playback) {
  Listening += playback.PlayerStateChanged.Subscribe([&](Media::PlayerState state) {
    _state = state;
    // What is left is a film at rest. While one opens or after it failed, the stored position
    // stays as it was.
    if (!IsPlaying() && !HasFailed() && !playback.IsOpening()) storePosition();
  });
  Listening += playback.MediaPositionChanged.Subscribe([this] {
    storePosition();
    Navigation()->KeepAlive();
  });
  Listening += playback.MediaProgressTicked.Subscribe([this] {
    // Mere progress doesn't store a position, and counts for the navigation only while that is
    // enabled.
    if (Navigation()->IsEnabled()) Navigation()->KeepAlive();
  });
}

/// Where it last stood still is the picture that it leaves in an export.
void PanoramaFilm::storePosition() { Media::StorePosition(Instance(), Control()->Playback().Position()); }

}  // namespace Ivra::HelixPlugin3D
