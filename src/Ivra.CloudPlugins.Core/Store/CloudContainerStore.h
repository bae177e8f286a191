#pragma once
#include <QHash>

#include "Ivra.CloudPlugins.Core/Store/CloudItem.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Cloud::Core {

class CloudContainerStoreFolder;
class ContainerDatabase;

/// The local copy of one container: its files' and folders' records in a database, and a folder for their contents.
/// `CloudLocalStore` hands it out. It works off the home thread, one operation after the other; each is done whole or
/// not at all.
class CloudContainerStore : public std::enable_shared_from_this<CloudContainerStore> {
 public:
  /// Counts the application's own writes. What the service answers may be older than these: whoever asks it takes the
  /// `Now()` before, and hands it over with the answer, which then leaves alone what was written since.
  using Moment = quint64;

  static constexpr auto DatabaseFileName = "meta.db";
  static constexpr auto StoreDbFileExtension = ".db";

  static Task<std::shared_ptr<CloudContainerStore>> OpenAsync(std::shared_ptr<IIvraFolder> cacheFolder,
                                                              std::shared_ptr<IIvraFolder> metaFolder);
  /// For `OpenAsync`.
  CloudContainerStore(std::shared_ptr<IIvraFolder> cacheFolder, std::shared_ptr<IIvraFolder> metaFolder);
  ~CloudContainerStore();

  Moment Now() const { return _now; }

  Task<std::optional<CloudContainer>> GetContainerAsync();
  /// Whether the root folder and its list are here.
  Task<bool> IsRootItemAvailableAsync();
  /// Without an id, the root. Empty for an unknown item, and for a folder that was never listed.
  Task<std::optional<CloudItem>> GetCloudItemWithChildrenByIdAsync(QString id = {});
  Task<std::vector<CloudItem>> GetChildrenAsync(CloudItem folder);
  Task<std::vector<CloudItem>> GetAllCloudItemsAsync();

  Task<CloudContainer> UpdateCloudContainerAsync(CloudContainer container);

  /// Stores an item, and with its `Children` its list. Gives it back as it is known now. An item's metadata last until
  /// it changes in the cloud.
  Task<CloudItem> UpdateCloudItemAsync(CloudItem item, std::optional<Moment> asked = {});
  /// Takes the place of a child of the same name.
  Task<> AddCloudItemChildAsync(CloudItem parent, CloudItem child);
  Task<> RemoveCloudItemChildAsync(CloudItem parent, CloudItem child);
  /// With all below it.
  Task<> RemoveCloudItemAsync(QString id);
  Task<> SaveMetadataAsync(CloudItem item);

  /// Afterwards these are the container's items. Folders that were listed carry their `Children`.
  Task<> ResetAllCloudItemsAsync(std::vector<CloudItem> items);
  /// The changes of a feed, in its order.
  Task<> DeltaCloudItemsAsync(std::vector<CloudItemDelta> deltas, std::optional<Moment> asked = {});
  /// The same for a feed that began anew: the folder, or without an id the container, then holds what the feed has
  /// brought, and nothing else. What has not changed keeps its metadata.
  Task<> ResyncCloudItemsAsync(QString folderId, std::vector<CloudItemDelta> deltas, std::optional<Moment> asked = {});

  /// Both keep this store open.
  std::shared_ptr<CloudContainerStoreFolder> CacheFolder();
  std::shared_ptr<CloudContainerStoreFolder> MetaFolder();

  /// After what is under way. Then every operation fails.
  Task<> CloseAsync();
  bool IsClosed() const { return _isClosed; }

 private:
  friend class CloudContainerStoreFolder;
  friend class IvraLiteDbFile;

  /// `work` takes the database, on the pool.
  template <class Work>
  auto run(Work work) -> Task<std::invoke_result_t<Work&, ContainerDatabase&>>;
  QSet<QString> writtenSince(std::optional<Moment> asked) const;
  void noteWrite(const QString& id) { _writes[id] = ++_now; }

  std::shared_ptr<IIvraFolder> _cacheFolder;
  std::shared_ptr<IIvraFolder> _metaFolder;
  std::shared_ptr<ContainerDatabase> _database;
  AsyncLock _turn;
  QHash<QString, Moment> _writes;  // The last of each item.
  Moment _now = 0;
  bool _isClosed = false;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudContainerStore;
}
