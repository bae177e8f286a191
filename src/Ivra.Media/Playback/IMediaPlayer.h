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

  /// Pauses, and ends in `Opened` or `Failed`. Nothing more is heard of the file before.
  virtual void Open(std::shared_ptr<Framework::IIvraFile> file, Milliseconds start) = 0;
  /// Both only once it has opened.
  virtual void SetPlaying(bool isPlaying) = 0;
  virtual void Seek(Milliseconds position) = 0;

  // These last from file to file.
  virtual void SetLooping(bool isLooping) = 0;
  virtual void SetMuted(bool isMuted) = 0;
  /// In pixels; frames are stretched to it. A paused frame comes again.
  virtual void SetFrameSize(QSize size) = 0;

  /// During a seek, its target.
  virtual Milliseconds Position() const = 0;
  /// Zero while it is not known.
  virtual Milliseconds Duration() const = 0;

  Event<> Opened;
  /// It has played to the end, and keeps the last frame. Not while it loops.
  Event<> Ended;
  /// With the cause, for the log.
  Event<QString> Failed;
  Event<QImage> FrameReady;
};

/// The real one. The first loads the engine, on a thread of its own.
std::unique_ptr<IMediaPlayer> CreateMediaPlayer();

}  // namespace Ivra::Media
