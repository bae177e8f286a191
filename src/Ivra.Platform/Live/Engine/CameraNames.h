#pragma once
#include <QStringList>
#include <memory>

struct _GstDeviceMonitor;

namespace Ivra::Platform {

/// Knows which cameras are plugged in. Qt 6.4 doesn't: it lists each twice, and drops one entry when the camera goes.
/// Later versions do, and no longer share GStreamer's names.
class CameraNames {
 public:
  CameraNames();

  QStringList Present() const;

 private:
  std::shared_ptr<_GstDeviceMonitor> _monitor;
};

}  // namespace Ivra::Platform
