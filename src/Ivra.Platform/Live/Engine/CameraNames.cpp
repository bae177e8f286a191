#include "Ivra.Platform/Live/Engine/CameraNames.h"

#include <gst/gst.h>
#include <QCameraDevice>
#include <QMediaDevices>

namespace Ivra::Platform {

CameraNames::CameraNames() {
  gst_init(nullptr, nullptr);
  _monitor = {gst_device_monitor_new(), [](GstDeviceMonitor* monitor) {
                gst_device_monitor_stop(monitor);
                gst_object_unref(monitor);
              }};
  gst_device_monitor_add_filter(_monitor.get(), "Video/Source", nullptr);
  gst_device_monitor_start(_monitor.get());
  GstBus* const messages = gst_device_monitor_get_bus(_monitor.get());
  gst_bus_set_flushing(messages, TRUE);  // Nobody reads them.
  gst_object_unref(messages);
}

QStringList CameraNames::Present() const {
  QStringList names;
#if QT_VERSION >= QT_VERSION_CHECK(6, 5, 0)
  for (const QCameraDevice& camera : QMediaDevices::videoInputs()) names << camera.description();
#else
  GList* const devices = gst_device_monitor_get_devices(_monitor.get());
  for (const GList* each = devices; each; each = each->next) {
    gchar* const name = gst_device_get_display_name(static_cast<GstDevice*>(each->data));
    names << QString::fromUtf8(name);
    g_free(name);
  }
  g_list_free_full(devices, gst_object_unref);
#endif
  names.removeDuplicates();
  return names;
}

}  // namespace Ivra::Platform
