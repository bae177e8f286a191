#include "Ivra.Platform/Live/Engine/CameraPort.h"

#include <libudev.h>
#include <memory>

namespace Ivra::Platform {

bool HasFixedPort(const QString& camera) {
  const std::unique_ptr<udev, decltype(&udev_unref)> context(udev_new(), udev_unref);
  if (!context) return false;
  const std::unique_ptr<udev_enumerate, decltype(&udev_enumerate_unref)> devices(udev_enumerate_new(context.get()),
                                                                                 udev_enumerate_unref);
  udev_enumerate_add_match_subsystem(devices.get(), "video4linux");
  udev_enumerate_add_match_sysattr(devices.get(), "name", camera.toUtf8().constData());
  udev_enumerate_scan_devices(devices.get());
  for (auto* each = udev_enumerate_get_list_entry(devices.get()); each; each = udev_list_entry_get_next(each)) {
    const std::unique_ptr<udev_device, decltype(&udev_device_unref)> device(
        udev_device_new_from_syspath(context.get(), udev_list_entry_get_name(each)), udev_device_unref);
    udev_device* const port = device ? udev_device_get_parent_with_subsystem_devtype(device.get(), "usb", "usb_device")
                                     : nullptr;  // Owned by the device.
    if (port && qstrcmp(udev_device_get_sysattr_value(port, "removable"), "fixed") == 0) return true;
  }
  return false;
}

}  // namespace Ivra::Platform
