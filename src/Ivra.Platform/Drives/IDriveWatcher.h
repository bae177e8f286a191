#pragma once
#include <QString>
#include <functional>
#include <memory>

namespace Ivra::Platform {

/// Watches for USB sticks, memory cards and other removable drives. A drive counts from the moment it is mounted.
class IDriveWatcher {
 public:
  /// All are called from the event loop. A drive has the same identifier each time it comes and goes.
  struct Listener {
    std::function<void(const QString& id, const QString& rootPath)> Added;
    std::function<void(const QString& id)> Removed;
    /// Once, after the drives present at the start. False where this desktop cannot tell: nothing will be reported.
    std::function<void(bool isAvailable)> Enumerated;
  };

  virtual ~IDriveWatcher() = default;
  virtual void Start(Listener listener) = 0;
};

/// The desktop's own: it asks UDisks2 on the system bus.
std::shared_ptr<IDriveWatcher> CreateDriveWatcher();

}  // namespace Ivra::Platform
