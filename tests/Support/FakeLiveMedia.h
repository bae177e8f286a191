#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::Testing {

/// Devices that a test plugs in and drives.
class FakeLiveMedia final : public Platform::ILiveMedia {
 public:
  struct Device {
    QString Id;
    OnFailure Fail;
    Platform::FrameSink Show;
    bool IsMirrored = false;
  };

  static std::shared_ptr<FakeLiveMedia> Install() {
    const auto media = std::make_shared<FakeLiveMedia>();
    Ioc::Instance().RegisterInstance<ILiveMedia>(media);
    return media;
  }

  void Plug(Platform::CaptureDevices devices) {
    _devices = std::move(devices);
    if (_tell) _tell(_devices);
  }

  /// Each is there for as long as it runs.
  std::weak_ptr<Device> Camera, Microphone, Output;
  /// Whether a camera was ever started while the last one still ran.
  bool HadTwoCameras = false;
  std::atomic<qsizetype> BytesPlayed = 0;

  Running WatchDevices(std::function<void(Platform::CaptureDevices)> onDevices) override {
    _tell = std::move(onDevices);
    _tell(_devices);
    return Running(nullptr, [this](void*) { _tell = nullptr; });
  }
  Running StartCamera(const QString& id, bool isMirrored, Platform::FrameSink frames, OnFailure onFailure) override {
    HadTwoCameras |= !Camera.expired();
    return start(Camera, {id, onFailure, frames, isMirrored});
  }
  Running StartMicrophone(const QString& id, OnFailure onFailure) override {
    return start(Microphone, {.Id = id, .Fail = onFailure});
  }
  Speakers OpenSpeakers(OnFailure onFailure) override {
    return {start(Output, {.Fail = onFailure}), [this](Platform::Sound sound) { BytesPlayed += sound.Samples.size(); }};
  }

 private:
  static Running start(std::weak_ptr<Device>& place, Device device) {
    const auto running = std::make_shared<Device>(std::move(device));
    place = running;
    return running;
  }

  Platform::CaptureDevices _devices;
  std::function<void(Platform::CaptureDevices)> _tell;
};

}  // namespace Ivra::Testing
