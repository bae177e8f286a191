#pragma once
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::BasePlugin {

using Platform::DeviceInformation;
using DeviceList = ObservableCollection<DeviceInformation>;

/// The machine's cameras and microphones, in the system's order: one of each name, and no network stream that
/// poses as one. It starts to look when it is first resolved, so its lists fill a moment later.
class MediaCaptureDeviceMonitor {
 public:
  using Dependencies = Needs<Platform::ILiveMedia>;
  explicit MediaCaptureDeviceMonitor(const std::shared_ptr<Platform::ILiveMedia>& media);

  const DeviceList& VideoDevices() const { return _video; }
  const DeviceList& AudioDevices() const { return _audio; }

 private:
  DeviceList _video;
  DeviceList _audio;
  Platform::ILiveMedia::Running _watching;
};

/// "*" is the first; else the one of that name, else the first whose name holds it, in any letter case.
std::optional<DeviceInformation> FindDevice(const DeviceList& devices, const QString& key);

}  // namespace Ivra::BasePlugin
