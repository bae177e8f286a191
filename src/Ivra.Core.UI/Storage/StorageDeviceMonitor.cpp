#include "Ivra.Core.UI/Storage/StorageDeviceMonitor.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"StorageDeviceMonitor"};

}  // namespace

Task<> StorageDeviceMonitor::StartMonitoringAsync() {
  const TaskSource<> enumerated;
  // The watcher is ours, and calls nobody once it is gone.
  const auto added = [this](const QString& id, const QString& root) {
    enqueue([=, this] { return reportAddedAsync(id, FilePath(root)); });
  };
  const auto removed = [this](const QString& id) {
    enqueue([=, this] { return InvokeAsync([&] { DeviceRemoved.Raise(id); }); });
  };
  const auto done = [this, enumerated](bool isAvailable) {
    if (!isAvailable) logger.Warn("Failed to create watcher for USB devices");
    enumerated.Follow(_reported);
  };
  _watcher->Start({added, removed, done});
  return enumerated.GetTask();
}

void StorageDeviceMonitor::enqueue(std::function<Task<>()> report) {
  const auto inTurn = [self = shared_from_this(), before = _reported, report]() -> Task<> {
    co_await before;
    co_await report();
  };
  _reported = Safe::Check(inTurn).RunAsync();
}

Task<> StorageDeviceMonitor::reportAddedAsync(QString id, FilePath root) {
  const std::shared_ptr<IIvraFolder> folder = FolderAt(root);
  if (const auto failure = co_await FailureOf(folder->GetItemsAsync()))
    logger.Warn(Format("Failed to get device: {0} (id={1})", MessageOf(failure), id));
  else
    DeviceAdded.Raise(id, folder);
}

}  // namespace Ivra::Core::UI
