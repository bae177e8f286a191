#pragma once
#include "Ivra.Media/Controls/MediaControlViewModel.h"
#include "Ivra.Sdk/Items/IGatheredData.h"
#include "Ivra.Sdk/Items/IMediaView.h"
#include "Ivra.Sdk/Items/IOngoing.h"

namespace Ivra::BasePlugin {

/// A film, a song or a folder of them on the board. Adds to the media control: ink on a still frame, the hint at a
/// pause that nobody asked for, and the item's shape.
class AudioVideoViewModel : public Ivra::Common::ItemViewModelBase,
                            public Sdk::IMediaView,
                            public Sdk::IOngoing,
                            public Sdk::IGatheredData {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// Null for an instance that is only drawn into a picture. That one has a still.
  IVRA_READONLY_PROPERTY(Ivra::Media::MediaControlViewModel*, Control, control)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Still, still)
  IVRA_READONLY_PROPERTY(bool, IsInitialized, isInitialized, false)
  IVRA_READONLY_PROPERTY(bool, TakesInk, takesInk, true)
  IVRA_READONLY_PROPERTY(bool, ShowHint, showHint, false)
  /// The hint's link to the next entry; empty at a pause point.
  IVRA_READONLY_PROPERTY(QString, NextMedia, nextMedia)

 public:
  Q_INVOKABLE void JumpToNextMedia();

  bool IsPlaying() const override { return _state == Media::PlayerState::Playing; }
  bool HasFailed() const override { return _state == Media::PlayerState::Error; }
  Milliseconds LoopLength() const override { return _media->LoopLength(); }
  void Pause() override {
    if (_media) _media->Playback().Pause();
  }
  void DisableAnnotation() override;
  void StoreRun() override {
    if (_media) _media->StoreRun();
  }
  /// Ink belongs to the frame that is seen: a film that somebody stops still shows some more.
  void StoreGatheredData() override;

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  Task<> showStillAsync(Media::MediaSources sources);
  void follow(Media::Playback& playback);
  void onStateChanged(Media::PlayerState state);
  void showHint();
  void storePosition();
  void eraseInk();
  void keepAlive();

  std::shared_ptr<Media::MediaControlViewModel> _media;
  bool _isClosed = false;
  Media::PlayerState _state = Media::PlayerState::None;
  bool _isAnnotationDisabled = false;
  Timer _hint;
};

}  // namespace Ivra::BasePlugin
