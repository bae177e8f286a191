#include "Ivra.BasePlugin/VideoCapture/MediaCaptureDeviceMonitor.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"MediaCaptureDeviceMonitor"};

std::optional<DeviceInformation> First(const DeviceList& devices, const auto& predicate) {
  const auto found = std::ranges::find_if(devices, predicate);
  return found == devices.end() ? std::nullopt : std::optional(*found);
}

std::optional<DeviceInformation> Named(const DeviceList& devices, const QString& name) {
  return First(devices, [&](const auto& device) { return device.Name.compare(name, Qt::CaseInsensitive) == 0; });
}

/// Keeps the system's order.
void Update(DeviceList& known, const std::vector<DeviceInformation>& present) {
  known.RemoveAll([&](const DeviceInformation& device) { return !Framework::Contains(present, device); });
  qsizetype next = 0;
  for (const DeviceInformation& device : present) {
    if (const qsizetype place = known.IndexOf(device); place >= 0) {
      if (place != next) known.Move(place, next);
      ++next;
    } else if (device.Id.isEmpty())
      logger.Warn("Ignoring device without id, name=" + device.Name);
    else if (device.IsNdiDevice())
      logger.Info("Ignoring NDI device with id=" + device.Id);
    else if (Named(known, device.Name))
      logger.Info("Ignoring duplicated device with name=" + device.Name + " and id=" + device.Id);
    else
      known.Insert(next++, device);
  }
}

}  // namespace

MediaCaptureDeviceMonitor::MediaCaptureDeviceMonitor(const std::shared_ptr<Platform::ILiveMedia>& media)
    : _watching(media->WatchDevices([this](const Platform::CaptureDevices& devices) {
        Safe::Run([&] {
          Update(_audio, devices.Audio);
          Update(_video, devices.Video);
        });
      })) {}

std::optional<DeviceInformation> FindDevice(const DeviceList& devices, const QString& key) {
  if (key.isEmpty()) return std::nullopt;
  if (const auto exact = Named(devices, key)) return exact;
  return First(devices,
               [&](const auto& device) { return key == "*" || device.Name.contains(key, Qt::CaseInsensitive); });
}

}  // namespace Ivra::BasePlugin
