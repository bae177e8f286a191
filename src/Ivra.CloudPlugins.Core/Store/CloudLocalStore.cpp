#include "Ivra.CloudPlugins.Core/Store/CloudLocalStore.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"CloudLocalStore"};

constexpr auto CacheFolderName = "Cloud";
constexpr auto DriveCacheFolderName = "_kvCache";

FilePath metaRoot() { return ApplicationData::LocalCacheFolder() / CacheFolderName; }

Task<> deleteFoldersAsync(FilePath first, FilePath second) {
  return RunInBackground([first, second] {
    Disk::Delete(first);
    Disk::Delete(second);
  });
}

}  // namespace

std::shared_ptr<CloudLocalStore> CloudLocalStore::Instance() {
  if (!Ioc::Instance().IsRegistered<CloudLocalStore>())
    Ioc::Instance().Register<CloudLocalStore>(
        [] { return MakeShared<CloudLocalStore>(Platform::CreateDriveWatcher()); });
  return Resolve<CloudLocalStore>();
}

CloudLocalStore::CloudLocalStore(std::shared_ptr<Platform::IDriveWatcher> drives) : _watcher(std::move(drives)) {}

Task<FilePath> CloudLocalStore::findRootCacheFolderAsync() {
  const auto self = SharedFrom(this);
  if (const auto watcher = std::exchange(_watcher, nullptr)) {
    const std::weak_ptr<CloudLocalStore> weak = self;
    const auto forget = [weak](const QString& id) {
      if (const auto store = weak.lock())
        std::erase_if(store->_drives, [&](const auto& each) { return each.first == id; });
    };
    watcher->Start(
        {.Added =
             [weak, forget](const QString& id, const QString& root) {
               forget(id);
               if (const auto store = weak.lock()) store->_drives.emplace_back(id, FilePath(root));
             },
         .Removed = forget,
         .Enumerated = [known = _areDrivesKnown, watcher = std::weak_ptr(watcher)](bool) { known.SetResult(); }});
    _watcher = watcher;
  }
  try {
    co_await WithTimeout(_areDrivesKnown.GetTask(), 5s, "The drives are not known.");
    for (const auto& [id, drive] : std::vector(_drives)) {
      const auto cache = co_await RunInBackground([root = drive] { return Disk::Find(root, DriveCacheFolderName); });
      if (cache && cache->IsFolder) co_return cache->Path / CacheFolderName;
    }
  } catch (const Exception&) {
    logger.Warn("Failed to init provider cache external source", std::current_exception());
  }
  co_return metaRoot();
}

Task<std::shared_ptr<CloudContainerStore>> CloudLocalStore::GetOrLoadContainerStoreAsync(QString containerId) {
  if (const auto known = _stores.find(containerId); known != _stores.end()) {
    const Load load = known->second;
    const bool isUsable = !load.IsDone() || (!load.Failure() && !load.Result()->IsClosed());
    if (isUsable) return load;
  }
  const Load load = loadAsync(containerId);
  _stores.insert_or_assign(containerId, load);
  return load;
}

CloudLocalStore::Load CloudLocalStore::loadAsync(QString containerId) {
  const auto self = SharedFrom(this);
  const Subscription hold = co_await _lock.LockAsync();
  const QString name = Framework::Hash(containerId);
  const FilePath meta = metaRoot() / name;
  const FilePath cache = co_await _rootCacheFolder.GetAsync() / name;
  const auto create = [meta, cache] {
    Disk::CreateFolder(meta);
    Disk::CreateFolder(cache);
  };
  if (const auto failure = co_await FailureOf(RunInBackground(create))) {
    _rootCacheFolder.Reset();  // The drive may be gone.
    std::rethrow_exception(failure);
  }
  co_return co_await CloudContainerStore::OpenAsync(FolderAt(cache), FolderAt(meta));
}

Task<> CloudLocalStore::closeAsync(Load load) {
  if (co_await FailureOf(load)) co_return;
  co_await load.Result()->CloseAsync();
}

Task<> CloudLocalStore::ClearCacheAsync(QString containerId, QString itemId) {
  const auto self = SharedFrom(this);
  if (!containerId.isEmpty() && !itemId.isEmpty())
    co_return co_await (co_await GetOrLoadContainerStoreAsync(containerId))->RemoveCloudItemAsync(itemId);
  if (containerId.isEmpty())
    co_await clearAllAsync();
  else
    co_await clearContainerAsync(containerId);
}

Task<> CloudLocalStore::clearAllAsync() {
  const auto self = SharedFrom(this);
  const auto stores = std::exchange(_stores, {});
  for (const auto& [id, load] : stores) co_await FailureOf(load);  // Each takes the lock.
  const Subscription hold = co_await _lock.LockAsync();
  logger.Debug(Format("Close {0} database(s) and delete root cache folder", stores.size()));
  for (const auto& [id, load] : stores) co_await closeAsync(load);
  const FilePath root = co_await _rootCacheFolder.GetAsync();
  _rootCacheFolder.Reset();
  co_await deleteFoldersAsync(metaRoot(), root);
}

Task<> CloudLocalStore::clearContainerAsync(QString containerId) {
  const auto self = SharedFrom(this);
  const auto known = _stores.extract(containerId);
  if (known) co_await FailureOf(known.mapped());
  const Subscription hold = co_await _lock.LockAsync();
  logger.Debug("Close database and delete cache folder");
  if (known) co_await closeAsync(known.mapped());
  const QString name = Framework::Hash(containerId);
  co_await deleteFoldersAsync(metaRoot() / name, co_await _rootCacheFolder.GetAsync() / name);
}

}  // namespace Ivra::Cloud::Core
