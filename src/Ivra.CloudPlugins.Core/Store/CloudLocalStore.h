#pragma once
#include <map>

#include "Ivra.CloudPlugins.Core/Store/CloudContainerStore.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Platform/Drives/IDriveWatcher.h"

namespace Ivra::Cloud::Core {

/// Where this computer keeps its copies of clouds: one store for each container (a drive or a document library).
///
/// The databases lie in the application's cache. The files' contents lie beside them, unless a removable drive has a
/// folder "_kvCache": then they go there.
class CloudLocalStore : public std::enable_shared_from_this<CloudLocalStore> {
 public:
  /// The one of the process.
  static std::shared_ptr<CloudLocalStore> Instance();

  explicit CloudLocalStore(std::shared_ptr<Platform::IDriveWatcher> drives);

  /// Opened at first use.
  Task<std::shared_ptr<CloudContainerStore>> GetOrLoadContainerStoreAsync(QString containerId);
  /// Of an item with all below it; without one, of a whole container; without either, of all.
  Task<> ClearCacheAsync(QString containerId = {}, QString itemId = {});
  /// Raised before a container is cleared, or all of them (without an id). Whoever is filling one stops, and names to
  /// `waitFor` what has to end first.
  Event<QString, std::function<void(Task<>)>> Clearing;

 private:
  using Load = Task<std::shared_ptr<CloudContainerStore>>;
  using Drives = std::vector<std::pair<QString, FilePath>>;

  Load loadAsync(QString containerId);
  Task<FilePath> findRootCacheFolderAsync();
  void watchDrives();
  Task<> stopFillingAsync(QString containerId);
  Task<> closeStoresAsync(QString containerId);

  std::shared_ptr<Platform::IDriveWatcher> _watcher;
  bool _isWatching = false;
  Drives _drives;  // In the order in which they came.
  TaskSource<> _areDrivesKnown;
  AsyncLazy<FilePath> _rootCacheFolder{[this] { return findRootCacheFolderAsync(); }};
  std::map<QString, Load> _stores;
  AsyncLock _lock;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudLocalStore;
}
