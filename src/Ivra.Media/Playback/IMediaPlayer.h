#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::Media {

/// Plays one file at a time. No call waits, and no event is raised from within one.
class IMediaPlayer {
 public:
  virtual ~IMediaPlayer() = default;

  /// Opens a file and pauses at `start`. Then either `Opened` or `Failed` is raised. From now on, no event tells of the
  /// file that was played before.
  virtual void Open(std::shared_ptr<Framework::IIvraFile> file, Milliseconds start) = 0;
  /// This and `Seek` may be called only after `Opened`.
  virtual void SetPlaying(bool isPlaying) = 0;
  virtual void Seek(Milliseconds position) = 0;

  // What these two set holds for later files too.
  virtual void SetLooping(bool isLooping) = 0;
  virtual void SetMuted(bool isMuted) = 0;
  /// The size in pixels to which frames are stretched. A paused film's frame is sent anew.
  virtual void SetFrameSize(QSize size) = 0;

  /// Where the film is. During a seek, that is where it goes.
  virtual Milliseconds Position() const = 0;
  /// The file's length; zero while it is not known.
  virtual Milliseconds Duration() const = 0;

  Event<> Opened;
  /// Raised when the file has played to its end. The last frame stays. Not raised while it loops.
  Event<> Ended;
  /// Raised with the cause, for the log, when a file cannot be played.
  Event<QString> Failed;
  Event<QImage> FrameReady;
};

/// A player that really plays. The first one loads the media engine, on a thread of its own.
std::unique_ptr<IMediaPlayer> CreateMediaPlayer();

}  // namespace Ivra::Media
