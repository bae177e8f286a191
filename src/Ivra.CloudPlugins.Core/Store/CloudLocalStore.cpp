/*
 * Hands out one store for each container and decides where on this computer it lies. A request is
 * answered from `_stores` or starts a load, which under `_lock` makes the folders and opens the
 * database. The root for the contents is searched for once among the drives and remembered until
 * it fails or all is cleared. Clearing first has the fillers stop, then takes the same lock,
 * closes the stores and deletes their folders, so that no load can open a database in between.
 */
#include "Ivra.CloudPlugins.Core/Store/CloudLocalStore.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"CloudLocalStore"};

constexpr auto CacheFolderName = "Cloud";
constexpr auto DriveCacheFolderName = "_kvCache";

// The databases lie here in every case. Without a prepared drive the contents' root is the same
// folder.
FilePath metaRoot() { return ApplicationData::LocalCacheFolder() / CacheFolderName; }

}  // namespace

std::shared_ptr<CloudLocalStore> CloudLocalStore::Instance() {
  Ioc::RegisterDefault<CloudLocalStore>([] { return MakeShared<CloudLocalStore>(Platform::CreateDriveWatcher()); });
  return Resolve<CloudLocalStore>();
}

CloudLocalStore::CloudLocalStore(std::shared_ptr<Platform::IDriveWatcher> drives) : _watcher(std::move(drives)) {}

void CloudLocalStore::watchDrives() {
  // The store owns the watcher, and the watcher its callbacks. A strong reference in them would
  // close a ring, so they hold a weak one and do nothing once the store is gone.
  const auto with = [weak = WeakFrom(this)](const auto& action) {
    if (const auto store = weak.lock()) action(store->_drives);
  };
  const auto forget = [with](const QString& id) {
    with([&](Drives& drives) { std::erase_if(drives, [&](const auto& drive) { return drive.first == id; }); });
  };
  _watcher->Start({.Added =
                       [with, forget](const QString& id, const QString& root) {
                         // A drive that is announced again is listed once, with its latest root,
                         // and moves to the end.
                         forget(id);
                         with([&](Drives& drives) { drives.emplace_back(id, FilePath(root)); });
                       },
                   .Removed = forget,
                   .Enumerated = [known = _areDrivesKnown](bool) { known.SetResult(); }});
}

Task<FilePath> CloudLocalStore::findRootCacheFolderAsync() {
  const auto self = SharedFrom(this);
  // The search runs again after each reset of `_rootCacheFolder`, but the watcher must be started
  // only once.
  if (!std::exchange(_isWatching, true)) watchDrives();
  // After five seconds the search goes on with the drives that have been reported so far.
  if (const auto failure = co_await FailureOf(WithTimeout(_areDrivesKnown.GetTask(), 5s, "The drives are not known.")))
    logger.Warn("Not all drives are known", failure);
  // Goes over a copy, since drives may come and go during each wait. The first in order of arrival
  // that has the folder wins; one that cannot be read is skipped.
  for (const auto& [id, drive] : std::vector(_drives)) {
    const auto look = AskDisk(drive, [root = drive] { return Disk::Find(root, DriveCacheFolderName); });
    if (const auto failure = co_await FailureOf(look))
      logger.Warn("Could not see whether a drive is prepared", failure);
    else if (const auto cache = look.Result(); cache && cache->IsFolder)
      co_return cache->Path / CacheFolderName;
  }
  co_return metaRoot();
}

Task<std::shared_ptr<CloudContainerStore>> CloudLocalStore::GetOrLoadContainerStoreAsync(QString containerId) {
  if (const auto known = _stores.find(containerId); known != _stores.end()) {
    const Load load = known->second;
    // A load under way is shared. A finished one serves only if it succeeded and its store is
    // still open, so a failure is tried again at the next request.
    const bool isUsable = !load.IsDone() || (!load.Failure() && !load.Result()->IsClosed());
    if (isUsable) return load;
  }
  const Load load = loadAsync(containerId);
  // Entered before it has finished, so that a second request shares it and does not open the same
  // database twice.
  _stores.insert_or_assign(containerId, load);
  return load;
}

CloudLocalStore::Load CloudLocalStore::loadAsync(QString containerId) {
  const auto self = SharedFrom(this);
  const Subscription hold = co_await _lock.LockAsync();
  // `ClearCacheAsync` finds the folders by the same hash, so the two must stay alike.
  const QString name = Framework::Hash(containerId);
  const FilePath meta = metaRoot() / name;
  const FilePath cache = co_await _rootCacheFolder.GetAsync() / name;
  const auto create = [meta, cache] {
    Disk::CreateFolder(meta);
    Disk::CreateFolder(cache);
    return true;
  };
  if (const auto failure = co_await FailureOf(AskDisk(cache, create))) {
    // This load still fails, but the next one searches the drives afresh.
    _rootCacheFolder.Reset();  // The drive may be gone.
    std::rethrow_exception(failure);
  }
  co_return co_await CloudContainerStore::OpenAsync(FolderAt(cache), FolderAt(meta));
}

Task<> CloudLocalStore::stopFillingAsync(QString containerId) {
  std::vector<Task<>> ends;
  // A listener must name its tasks while `Raise` runs: `ends` is a local list and is walked right
  // afterwards.
  Clearing.Raise(containerId, [&ends](const Task<>& end) { ends.push_back(end); });
  // A filler that failed has ended as well, so its failure does not stop the clearing.
  for (const Task<>& end : ends) co_await FailureOf(end);
}

/// In the lock, where a load that has not ended has not begun either.
Task<> CloudLocalStore::closeStoresAsync(QString containerId) {
  const auto self = SharedFrom(this);
  // The copy keeps `id` and `load` valid after the entry is erased, and the walk sound if the map
  // changes during a wait.
  for (const auto& [id, load] : std::map(_stores)) {
    if ((!containerId.isEmpty() && id != containerId) || !load.IsDone()) continue;
    // Erased before the wait, so a request made meanwhile starts a new load, which then waits for
    // the lock.
    _stores.erase(id);
    if (!load.Failure()) co_await load.Result()->CloseAsync();
  }
}

Task<> CloudLocalStore::ClearCacheAsync(QString containerId, QString itemId) {
  const auto self = SharedFrom(this);
  if (!containerId.isEmpty() && !itemId.isEmpty())
    co_return co_await (co_await GetOrLoadContainerStoreAsync(containerId))->RemoveCloudItemAsync(itemId);

  // Has to come before the lock: a filler may itself be waiting for a load, which needs that lock,
  // and neither would end.
  co_await stopFillingAsync(containerId);
  const Subscription hold = co_await _lock.LockAsync();
  logger.Debug(containerId.isEmpty() ? Format("Close {0} database(s) and delete root cache folder", _stores.size())
                                     : "Close database and delete cache folder");
  co_await closeStoresAsync(containerId);
  const FilePath contents = co_await _rootCacheFolder.GetAsync();
  const QString name = Framework::Hash(containerId);
  co_await WriteDisk({contents}, [all = containerId.isEmpty(), name, contents] {
    for (const FilePath& root : {metaRoot(), contents}) Disk::Delete(all ? root : root / name);
  });
  // With one container cleared, the others still lie under this root, so it stays. With all gone,
  // a drive prepared since then can be chosen.
  if (containerId.isEmpty()) _rootCacheFolder.Reset();
}

}  // namespace Ivra::Cloud::Core
