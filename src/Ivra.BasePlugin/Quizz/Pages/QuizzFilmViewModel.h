#pragma once
#include <QPointer>
#include <QQuickItem>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Media/Playback/IMediaPlayer.h"

namespace Ivra::BasePlugin {

/// A film on a page of a quiz: it plays once from the beginning, or for ever, and people have no hold on it.
class QuizzFilmViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its page makes it.")
  /// The film's, or the still.
  Q_PROPERTY(Ivra::Framework::UI::FrameStream* frames READ Frames CONSTANT)
  /// False while a still is being made: exports wait for it.
  IVRA_READONLY_PROPERTY(bool, IsReady, isReady, false)
  IVRA_READONLY_PROPERTY(bool, HasFailed, hasFailed, false)

 public:
  QuizzFilmViewModel(std::shared_ptr<Framework::IIvraFile> file, bool isLooping)
      : _file(std::move(file)), _isLooping(isLooping) {}

  FrameStream* Frames() { return &_frames; }

  void Play();
  /// Shows a picture of the film, and needs no player.
  void ShowStill();
  /// From now on, frames have as many pixels as `screen` has on the display.
  Q_INVOKABLE void FitFramesTo(QQuickItem* screen);
  /// Ends the film.
  void Cleanup() override;

  /// Raised once, when the film has played to its end or can't be played.
  Event<bool /*hasFailed*/> Over;

 private:
  Task<> showStillAsync();
  Task<> playAsync();
  void fail();

  const std::shared_ptr<Framework::IIvraFile> _file;
  const bool _isLooping;
  FrameStream _frames;
  QSize _size;
  QPointer<QQuickItem> _screen;
  LatestRun _running;
  std::unique_ptr<Media::IMediaPlayer> _player;
  Subscriptions _listening;
};

}  // namespace Ivra::BasePlugin
