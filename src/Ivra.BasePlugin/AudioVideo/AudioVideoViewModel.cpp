#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"

#include "Ivra.BasePlugin/AudioVideo/AudioVideoExtensionBase.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Ivra.Media/Items/MediaFile.h"
#include "Ivra.Sdk/Board/IInteractionManager.h"

namespace Ivra::BasePlugin {
namespace {

using Media::PlayerState;

constexpr Milliseconds hintTime = 4s;

Task<> eraseAsync(std::shared_ptr<InkAnnotation> ink) {
  (co_await ink->GetStrokeContainerAsync())->Clear();
  ink->Invalidate();
}

}  // namespace

void AudioVideoViewModel::OnInitialize() {
  const Media::MediaSources sources = Instance().Item()->Extension<AudioVideoExtensionBase>()->Sources();
  if (Instance().RenderOnly())
    return Safe::Check([this, self = SharedFrom(this), sources] { return showStillAsync(sources); }, "Initialize")
        .Finally([this, self = SharedFrom(this)] { SetIsInitialized(true); })
        .RunAndForget();

  _media = MakeShared<Media::MediaControlViewModel>(sources, Media::PlayableControls::Of(*Instance().Item()));
  _media->Initialize(SharedInstance());
  Media::Playback& playback = _media->Playback();
  follow(playback);
  if (Instance().Instance()->HasAnnotation())
    playback.StartPaused(Media::StoredPosition(Instance()).value_or(0ms));  // Playing on would erase the frame's ink.
  else
    _media->Start();
  SetControl(_media.get());
  SetIsInitialized(true);
}

void AudioVideoViewModel::OnCleanup() {
  StoreGatheredData();
  _isClosed = true;
  _state = PlayerState::None;
  _hint.Stop();
  if (_media) _media->Cleanup();
}

Task<> AudioVideoViewModel::showStillAsync(Media::MediaSources sources) {
  std::optional<Milliseconds> position = Media::StoredPosition(Instance());
  for (const auto& entry : sources.Entries) {
    if (position > entry->Duration() && entry != sources.Entries.back()) {
      *position -= entry->Duration();
      continue;
    }
    if (const auto music = std::dynamic_pointer_cast<Media::IPlayableMusic>(entry))
      SetStill(GetImageSource(music->Cover()));
    if (const auto video = std::dynamic_pointer_cast<Media::IPlayableVideo>(entry))
      SetStill(GetImageSource(co_await video->GetFrameAtPosition(position, {})));
    break;
  }
}

void AudioVideoViewModel::follow(Media::Playback& playback) {
  Listening += playback.PlayerStateChanged.Subscribe([this](PlayerState state) { onStateChanged(state); });
  Listening += playback.SourceChanged.Subscribe([&] { Instance().SetAspectRatio(playback.Source()->AspectRatio()); });
  Listening += playback.MediaOpened.Subscribe([this] { storePosition(); });
  Listening += playback.MediaPositionChanged.Subscribe([this] {
    storePosition();
    eraseInk();
    keepAlive();
  });
  Listening += playback.MediaEnded.Subscribe([this] {
    const auto self = SharedFrom(this);
    keepAlive();
    MediaEnded.Raise();
  });
}

void AudioVideoViewModel::onStateChanged(PlayerState state) {
  _state = state;
  SetTakesInk(!_isAnnotationDisabled && !IsPlaying() && !HasFailed());
  if (IsPlaying()) {
    SetShowHint(false);
    eraseInk();
  } else {
    StoreGatheredData();
  }
  if (state == PlayerState::TimestampReached || state == PlayerState::PlaylistBreak) showHint();
}

void AudioVideoViewModel::showHint() {
  const Media::Playback& playback = _media->Playback();
  keepAlive();
  if (playback.Controls().NoHints) return;
  const auto next = _state == PlayerState::PlaylistBreak ? playback.NextSource() : nullptr;
  SetNextMedia(next ? Res::Format("AudioVideo.Playlist.Next", Media::NameOf(*next)) : QString());
  SetShowHint(true);
  _hint.Start(hintTime, [this] { SetShowHint(false); });
}

void AudioVideoViewModel::JumpToNextMedia() {
  SetShowHint(false);
  if (!_isClosed && _media->Playback().NextSource()) _media->Playback().JumpNext();
}

void AudioVideoViewModel::DisableAnnotation() {
  _isAnnotationDisabled = true;
  SetTakesInk(false);
}

void AudioVideoViewModel::StoreGatheredData() {
  if (_media && !_isClosed && !IsPlaying() && !HasFailed() && !_media->Playback().IsOpening()) storePosition();
}

void AudioVideoViewModel::storePosition() { Media::StorePosition(Instance(), _media->Playback().Position()); }

void AudioVideoViewModel::eraseInk() {
  if (Instance().Instance()->HasAnnotation()) Safe::Forget(eraseAsync(Instance().Annotation()));
}

void AudioVideoViewModel::keepAlive() {
  if (const auto interaction = Instance().Interaction()) interaction->KeepAlive();
}

}  // namespace Ivra::BasePlugin
