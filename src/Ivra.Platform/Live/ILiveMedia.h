#pragma once
#include <vector>

#include "Ivra.Platform/DeviceInformation.h"
#include "Ivra.Platform/Live/LiveFeed.h"

namespace Ivra::Platform {

struct CaptureDevices {
  std::vector<DeviceInformation> Video;
  std::vector<DeviceInformation> Audio;  // The system's default one comes first.

  bool operator==(const CaptureDevices&) const = default;
};

/// Interleaved 32-bit floats.
struct Sound {
  int SampleRate = 0;
  int Channels = 0;
  QByteArray Samples;
};

/// Takes sound on any thread.
using SoundSink = std::function<void(Sound)>;

/// Cameras, microphones and speakers. Nothing here waits: what is asked for happens a little later, in order.
/// All callbacks but sinks come from the main thread's event loop.
class ILiveMedia {
 public:
  /// What it stands for runs, and calls back, until it is let go.
  using Running = std::shared_ptr<void>;
  using OnFailure = std::function<void(QString why)>;

  struct Speakers {
    Running Handle;
    /// Holds a second of sound at most, and drops what is more.
    SoundSink Play;
  };

  virtual ~ILiveMedia() = default;

  /// Tells of the devices that are there, and again after each change.
  virtual Running WatchDevices(std::function<void(CaptureDevices)> onDevices) = 0;
  virtual Running StartCamera(const QString& id, bool isMirrored, FrameSink frames, OnFailure onFailure) = 0;
  /// Plays it through the speakers.
  virtual Running StartMicrophone(const QString& id, OnFailure onFailure) = 0;
  virtual Speakers OpenSpeakers(OnFailure onFailure) = 0;
};

/// Loads Qt Multimedia. Its thread and GStreamer start at the first request.
std::shared_ptr<ILiveMedia> CreateLiveMedia();

/// What the module that links it exports.
struct LiveMediaEngine {
  std::shared_ptr<ILiveMedia> (*Create)();
};

}  // namespace Ivra::Platform
