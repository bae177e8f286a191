#pragma once
#include <QByteArray>
#include <QSocketNotifier>
#include <map>
#include <memory>
#include <vector>

#include "Ivra.Platform/Devices/IHidWatcher.h"

struct udev_device;

namespace Ivra::Platform {

/// Asks udev. Where there is none, there are no devices.
class UdevHidWatcher final : public IHidWatcher {
 public:
  void Watch(Listener listener) override;

  /// From the kernel's name for a device, "0003:000025B5:00000054", and the device's report descriptor.
  static std::vector<HidInterface> InterfacesOf(const QByteArray& hidId, const QByteArray& descriptor);

 private:
  /// Takes the device over. Null is ignored.
  void report(udev_device* device);

  Listener _listener;
  std::map<QByteArray, std::vector<HidInterface>> _present;  // By their paths: a device that is gone tells nothing.
  std::unique_ptr<QSocketNotifier> _changes;
};

}  // namespace Ivra::Platform
