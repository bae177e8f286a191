#pragma once
#include <QPointer>

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Media/Controls/ControlBarViewModel.h"
#include "Ivra.Media/Controls/IFilmProjection.h"
#include "Ivra.Media/Playback/Playback.h"

namespace Ivra::Media {

/// Plays inside a board item: joins a `Playback` to the instance's data and menu, to the control bar, and to the
/// picture. Its owner calls `Initialize`, listens to the playback, calls `Start`, and `Cleanup` in the end.
class MediaControlViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// The film's; none while a song plays.
  Q_PROPERTY(Ivra::Framework::UI::FrameStream* frames READ Frames CONSTANT)
  /// The song's; empty for a film.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Cover, cover)
  /// Width over height of the film or cover that is shown.
  IVRA_READONLY_PROPERTY(double, AspectRatio, aspectRatio, 1)
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// The name of the song that plays; empty for a film.
  IVRA_READONLY_PROPERTY(QString, SongName, songName)
  IVRA_READONLY_PROPERTY(bool, IsDownloading, isDownloading, false)
  /// Why nothing plays, in the user's words; empty while all is well. `FailureAdvice` says what to do.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_READONLY_PROPERTY(QString, FailureAdvice, failureAdvice)
  /// The control bar; null where the item's settings never show one.
  IVRA_READONLY_PROPERTY(Ivra::Media::ControlBarViewModel*, Bar, bar)

 public:
  /// With a projection, films that are a sphere can be looked around in. All others stay flat.
  MediaControlViewModel(MediaSources sources, PlayableControls controls,
                        std::shared_ptr<IFilmProjection> projection = {});

  FrameStream* Frames() { return &_frames; }

  /// At the beginning, as the settings say. Or, where the instance was shown before, as it was left: what stood still
  /// does so at its frame.
  void Start();
  /// See `Sdk::IOngoing`.
  void StoreRun();

  /// What plays here. Only until `Cleanup`.
  Media::Playback& Playback() const { return _running->Playback; }
  /// See `Sdk::IMediaView`.
  Milliseconds LoopLength() const;

  /// Looks around in a film that is a sphere, whether it plays or not. Does nothing for others.
  void Rotate(QPointF step, bool isInertial);

  // Called by the view.
  /// From now on, frames have as many pixels as `screen` has on the display. Call it again when that has changed its
  /// size.
  Q_INVOKABLE void FitFramesTo(QQuickItem* screen);
  Q_INVOKABLE void AttachBar(QQuickItem* bar);

 private:
  struct Running {
    Running(MediaSources sources, PlayableControls controls)
        : Playback(*Player, std::move(sources), std::move(controls)) {}

    std::unique_ptr<IMediaPlayer> Player = CreateMediaPlayer();
    Media::Playback Playback;
  };

  void OnInitialize() override;
  void OnCleanup() override;
  void joinInstance();
  void joinBar();
  void showSource();
  void showFrame(const QImage& frame);
  void showState();
  bool isSphere() const;

  FrameStream _frames;
  std::shared_ptr<Running> _running;
  const std::shared_ptr<IFilmProjection> _projection;
  std::shared_ptr<ControlBarViewModel> _ownBar;
  QPointer<QQuickItem> _screen;
  std::shared_ptr<const void> _screenSaver;  // Held while it is suspended.
};

}  // namespace Ivra::Media
