#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Platform/Drives/IDriveWatcher.h"

namespace Ivra::Core::UI {

/// Tells of removable drives as they come and go, in that order. Made by `MakeShared`.
class StorageDeviceMonitor : public std::enable_shared_from_this<StorageDeviceMonitor> {
 public:
  explicit StorageDeviceMonitor(std::shared_ptr<Platform::IDriveWatcher> watcher = Platform::CreateDriveWatcher())
      : _watcher(std::move(watcher)) {}

  /// Called once. Ends when the drives that are there have been reported, or the desktop turns out not to tell.
  Task<> StartMonitoringAsync();

  /// With the drive's identifier, which is the same each time, and its root folder.
  Event<QString, std::shared_ptr<IIvraFolder>> DeviceAdded;
  Event<QString> DeviceRemoved;

 private:
  /// Runs it after all that was queued before.
  void enqueue(std::function<Task<>()> report);
  Task<> reportAddedAsync(QString id, FilePath root);

  std::shared_ptr<Platform::IDriveWatcher> _watcher;
  Task<> _reported = CompletedTask();
};

}  // namespace Ivra::Core::UI
