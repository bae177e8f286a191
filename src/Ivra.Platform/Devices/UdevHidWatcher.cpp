#include "Ivra.Platform/Devices/UdevHidWatcher.h"

#include <libudev.h>
#include <QFile>

namespace Ivra::Platform {

void UdevHidWatcher::Watch(Listener listener) {
  _listener = std::move(listener);
  _changes.reset();
  _present.clear();
  if (!_listener) return;
  const std::shared_ptr<udev> context(udev_new(), udev_unref);
  if (!context) return;

  const std::shared_ptr<udev_monitor> monitor(udev_monitor_new_from_netlink(context.get(), "udev"), udev_monitor_unref);
  if (monitor && udev_monitor_filter_add_match_subsystem_devtype(monitor.get(), "hid", nullptr) >= 0 &&
      udev_monitor_enable_receiving(monitor.get()) >= 0) {
    _changes = std::make_unique<QSocketNotifier>(udev_monitor_get_fd(monitor.get()), QSocketNotifier::Read);
    QObject::connect(_changes.get(), &QSocketNotifier::activated,
                     [this, context, monitor] { report(udev_monitor_receive_device(monitor.get())); });
  }

  const std::shared_ptr<udev_enumerate> devices(udev_enumerate_new(context.get()), udev_enumerate_unref);
  udev_enumerate_add_match_subsystem(devices.get(), "hid");
  udev_enumerate_scan_devices(devices.get());
  for (auto* each = udev_enumerate_get_list_entry(devices.get()); each; each = udev_list_entry_get_next(each))
    report(udev_device_new_from_syspath(context.get(), udev_list_entry_get_name(each)));
}

void UdevHidWatcher::report(udev_device* device) {
  if (!device) return;
  const std::shared_ptr<udev_device> owned(device, udev_device_unref);
  const QByteArray path = udev_device_get_syspath(device);
  if (QByteArray(udev_device_get_action(device)) == "remove") {
    if (const auto gone = _present.extract(path))
      for (const HidInterface& each : gone.mapped()) _listener(each, false);
    return;
  }
  QFile descriptor(QFile::decodeName(path + "/report_descriptor"));
  if (_present.contains(path) || !descriptor.open(QFile::ReadOnly)) return;
  _present[path] = InterfacesOf(udev_device_get_property_value(device, "HID_ID"), descriptor.readAll());
  for (const HidInterface& each : _present[path]) _listener(each, true);
}

// A descriptor is a list of items, each a byte for its kind and length, then its value, lowest byte first.
// Each outermost collection is an interface, named by the usage before it.
std::vector<HidInterface> UdevHidWatcher::InterfacesOf(const QByteArray& hidId, const QByteArray& descriptor) {
  enum Kind { UsagePage = 0x04, Usage = 0x08, Collection = 0xA0, EndCollection = 0xC0, LongItem = 0xFC };
  const QByteArrayList ids = hidId.split(':');
  HidInterface current{.VendorId = ids.value(1).toUShort(nullptr, 16), .ProductId = ids.value(2).toUShort(nullptr, 16)};
  std::vector<HidInterface> interfaces;
  int depth = 0;
  for (qsizetype at = 0; at < descriptor.size();) {
    const auto byte = [&](qsizetype i) -> quint32 { return i < descriptor.size() ? quint8(descriptor[i]) : 0; };
    const quint32 kind = byte(at) & 0xFC, length = byte(at) % 4 == 3 ? 4 : byte(at) % 4;
    quint32 value = 0;
    for (quint32 i = 0; i < length; ++i) value |= byte(at + 1 + i) << 8 * i;
    at += 1 + length + (kind == LongItem ? value & 0xFF : 0);

    if (kind == UsagePage) current.UsagePage = static_cast<quint16>(value);
    if (kind == Usage) current.UsageId = static_cast<quint16>(value);
    if (kind == Collection && depth++ == 0) interfaces.push_back(current);
    if (kind == EndCollection && depth > 0) --depth;
  }
  return interfaces;
}

}  // namespace Ivra::Platform
