/*
 * Runs the operations of one container's store as tasks: each copies what it needs into a closure,
 * and `run` hands the closure the database away from the home thread. Beside that it keeps a count
 * of the application's own writes, item by item. An answer from the service comes with the count
 * taken before the question, and from the two the store works out which items the answer must
 * leave alone. A store comes ready from `OpenAsync` and ends with `CloseAsync`, which waits its
 * turn behind the work under way.
 */
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStore.h"

#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"
#include "Ivra.CloudPlugins.Core/Store/Internal/Running.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"CloudContainerStore"};

}  // namespace

CloudContainerStore::CloudContainerStore(std::shared_ptr<IIvraFolder> cacheFolder,
                                         std::shared_ptr<IIvraFolder> metaFolder)
    : _cacheFolder(std::move(cacheFolder)), _metaFolder(std::move(metaFolder)) {}

CloudContainerStore::~CloudContainerStore() = default;

Task<std::shared_ptr<CloudContainerStore>> CloudContainerStore::OpenAsync(std::shared_ptr<IIvraFolder> cacheFolder,
                                                                          std::shared_ptr<IIvraFolder> metaFolder) {
  // The store exists before its database, because opening touches the disk and is done in the
  // background. Nobody else holds the store until `_database` is set.
  const auto store = MakeShared<CloudContainerStore>(std::move(cacheFolder), std::move(metaFolder));
  const FilePath file = store->_metaFolder->Path() / DatabaseFileName;
  logger.Debug("Load database " + file.ToString());
  store->_database = co_await RunInBackground([file] { return std::make_shared<ContainerDatabase>(file); });
  co_return store;
}

Task<std::optional<CloudContainer>> CloudContainerStore::GetContainerAsync() {
  return run([](ContainerDatabase& database) { return database.Container(); });
}

Task<bool> CloudContainerStore::IsRootItemAvailableAsync() {
  // The empty id stands for the root. A folder that was never listed comes back as nothing too, so
  // one query answers for the item and its list.
  return run([](ContainerDatabase& database) { return database.ItemWithChildren({}).has_value(); });
}

Task<std::optional<CloudItem>> CloudContainerStore::GetCloudItemWithChildrenByIdAsync(QString id) {
  return run([id](ContainerDatabase& database) { return database.ItemWithChildren(id); });
}

Task<std::vector<CloudItem>> CloudContainerStore::GetChildrenAsync(CloudItem folder) {
  // The query needs no list, so it is dropped before the folder is copied into the closure.
  folder.Children.reset();
  return run([folder](ContainerDatabase& database) { return database.Children(folder); });
}

Task<std::vector<CloudItem>> CloudContainerStore::GetAllCloudItemsAsync() {
  return run([](ContainerDatabase& database) { return database.AllItems(); });
}

Task<CloudContainer> CloudContainerStore::UpdateCloudContainerAsync(CloudContainer container) {
  return run([container](ContainerDatabase& database) { return database.SetContainer(container); });
}

// Example: "a" was written at 3 and "b" at 5, so `_now` is 5. For an answer asked at 3 only "b" is
// returned: the write numbered 3 was already made when `Now()` gave 3. Without a moment the set is
// empty and nothing is held back.
QSet<QString> CloudContainerStore::writtenSince(std::optional<Moment> asked) const {
  QSet<QString> written;
  if (asked && *asked < _now)
    for (const auto& [id, moment] : _writes.asKeyValueRange())
      if (moment > *asked) written.insert(id);
  return written;
}

Task<CloudItem> CloudContainerStore::UpdateCloudItemAsync(CloudItem item, std::optional<Moment> asked) {
  const QSet<QString> written = writtenSince(asked);
  // Only the application's own change counts as a write. An answer from the service has a moment
  // and must not hold back later answers.
  if (!asked) noteWrite(item.Id);
  return run([item = std::move(item), written](ContainerDatabase& database) mutable {
    return database.Update(std::move(item), written);
  });
}

Task<> CloudContainerStore::AddCloudItemChildAsync(CloudItem parent, CloudItem child) {
  // Noted at the call and not when the database is done, so an answer handed in meanwhile already
  // leaves the child alone.
  noteWrite(child.Id);
  parent.Children.reset();
  return run([parent, child](ContainerDatabase& database) { database.AddChild(parent, child); });
}

Task<> CloudContainerStore::RemoveCloudItemChildAsync(CloudItem, CloudItem child) {
  noteWrite(child.Id);
  return run([child](ContainerDatabase& database) { database.RemoveChild(child); });
}

Task<> CloudContainerStore::RemoveCloudItemAsync(QString id) {
  noteWrite(id);
  return run([id](ContainerDatabase& database) { database.Remove(id); });
}

Task<> CloudContainerStore::SaveMetadataAsync(CloudItem item) {
  return run(
      [id = item.Id, metadata = item.Metadata](ContainerDatabase& database) { database.SetMetadata(id, metadata); });
}

Task<> CloudContainerStore::ResetAllCloudItemsAsync(std::vector<CloudItem> items) {
  return run([items = std::move(items)](ContainerDatabase& database) { database.Reset(items); });
}

Task<> CloudContainerStore::DeltaCloudItemsAsync(std::vector<CloudItemDelta> deltas, std::optional<Moment> asked) {
  // The set is worked out here, at the call, because `_writes` belongs to the caller's thread and
  // must not be read on the pool.
  return run([deltas = std::move(deltas), written = writtenSince(asked)](ContainerDatabase& database) {
    database.Apply(deltas, written);
  });
}

Task<> CloudContainerStore::ResyncCloudItemsAsync(QString folderId, std::vector<CloudItemDelta> deltas,
                                                  std::optional<Moment> asked) {
  return run([folderId, deltas = std::move(deltas), written = writtenSince(asked)](ContainerDatabase& database) {
    database.Resync(folderId, deltas, written);
  });
}

std::shared_ptr<CloudContainerStoreFolder> CloudContainerStore::CacheFolder() {
  // Each call makes a new folder object that holds the store. The store does not hold it in
  // return, which would keep both alive for good.
  return MakeShared<CloudContainerStoreFolder>(_cacheFolder, SharedFrom(this));
}

std::shared_ptr<CloudContainerStoreFolder> CloudContainerStore::MetaFolder() {
  return MakeShared<CloudContainerStoreFolder>(_metaFolder, SharedFrom(this));
}

Task<> CloudContainerStore::CloseAsync() {
  const auto self = SharedFrom(this);
  // The lock lets the operation under way finish before the database is taken from it.
  const Subscription turn = co_await _turn.LockAsync();
  // A second call finds the flag set and has nothing left to do.
  if (std::exchange(_isClosed, true)) co_return;
  logger.Debug("Dispose database");
  // `_database` is empty from here on, while the closure owns the old one and lets go of it in the
  // background.
  co_await RunInBackground([database = std::exchange(_database, nullptr)]() mutable { database.reset(); });
}

}  // namespace Ivra::Cloud::Core
