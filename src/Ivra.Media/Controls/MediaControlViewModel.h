#pragma once
#include <QPointer>

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Media/Controls/ControlBarViewModel.h"
#include "Ivra.Media/Playback/Playback.h"

namespace Ivra::Media {

/// Plays inside a board item: joins a `Playback` to the instance's data and menu, to the bar, and to the picture.
/// Its owner initialises it, listens to the playback, starts that, and cleans up.
class MediaControlViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// A film's frame or a song's cover; empty while there is neither.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  /// Of the entry that plays: width over height.
  IVRA_READONLY_PROPERTY(double, AspectRatio, aspectRatio, 1)
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// Empty unless a song plays.
  IVRA_READONLY_PROPERTY(QString, SongName, songName)
  IVRA_READONLY_PROPERTY(bool, IsDownloading, isDownloading, false)
  /// Empty unless it cannot play.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_READONLY_PROPERTY(QString, FailureAdvice, failureAdvice)
  /// Null where the item never shows one.
  IVRA_READONLY_PROPERTY(Ivra::Media::ControlBarViewModel*, Bar, bar)

 public:
  MediaControlViewModel(MediaSources sources, PlayableControls controls);

  /// Until the clean-up.
  Media::Playback& Playback() const { return _running->Playback; }

  // The view reports.
  /// Frames come with as many pixels as that item has on the screen. Call it again when its size has changed.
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
  void showState();

  std::shared_ptr<Running> _running;
  std::shared_ptr<ControlBarViewModel> _ownBar;
  QPointer<QQuickItem> _screen;
};

}  // namespace Ivra::Media
