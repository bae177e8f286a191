#pragma once
#include "Ivra.CloudPlugins.Core/Items/IvraCloudItem.h"
#include "Ivra.Framework/Core/Async/SingleTaskRunner.h"

namespace Ivra::Cloud::Core {

/// A folder in a cloud. It is listed at first use, and remembers the list until it is told to forget it.
class IvraCloudFolder final : public CloudStoreItem<IIvraCloudFolder> {
 public:
  /// The top of a source. With `Children` in its record, it is listed already.
  static std::shared_ptr<IvraCloudFolder> Create(CloudItem record, std::shared_ptr<IIvraCloudItemProvider> provider);

  /// For `Create` and `Adopt`.
  IvraCloudFolder(CloudItem record, std::shared_ptr<IIvraCloudItemProvider> provider)
      : CloudStoreItem(std::move(record), std::move(provider)) {}

  /// The object that stands for the record in this folder, always the same for one id. It is not listed by that:
  /// for providers, who have just made the item.
  std::shared_ptr<IvraCloudItem> Adopt(CloudItem record);

  void SetRecord(CloudItem record) override;

  Framework::FileAttributes Attributes() const override { return Framework::FileAttribute::Directory; }
  bool ReadOnly() const override { return false; }

  /// What was set here or further up, else the provider's own.
  CloudFolderCacheStrategy CacheStrategy() const;
  void SetCacheStrategy(CloudFolderCacheStrategy strategy) override { _strategy = strategy; }
  CloudChildrenFetchStrategy PreferedChildrenFetchStrategy() const { return _fetchStrategy; }
  void SetPreferedChildrenFetchStrategy(CloudChildrenFetchStrategy strategy) override { _fetchStrategy = strategy; }
  void InvalidateChildren() override;
  Task<> UpdateChildrenAsync() override;
  /// For providers: the version that `UpdateChildrenAsync` lets the next upload of that name replace. Empty for any.
  QString TakeVersion(const QString& name) { return _versions.take(name); }

  /// Fail where the folder cannot be listed; the `TryGet…` look-ups find nothing then.
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override;
  Task<std::vector<std::shared_ptr<IvraCloudItem>>> GetCloudItemsAsync();
  Task<std::shared_ptr<IIvraFile>> GetFileAsync(QString name) override;
  Task<std::shared_ptr<IIvraFolder>> GetFolderAsync(QString name) override;

  Task<std::shared_ptr<IIvraFolder>> CreateFolderAsync(QString name, CreationCollisionOption option) override;
  /// Uploads it.
  Task<std::shared_ptr<IIvraFile>> CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                       std::shared_ptr<IIvraFile> source) override;
  Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination, CreationCollisionOption option,
                                               std::shared_ptr<IIOProgressInfo> progress,
                                               std::stop_token token) override;

  using CloudStoreItem::DeleteAsync;
  Task<> DeleteAsync(StorageDeleteOption, bool) override { return DeleteCoreAsync(handle()); }

  /// For items that have come or gone. A new one takes the place of any that has its id or name.
  void OnChildAdded(IvraCloudItem& child);
  void OnChildRemoved(const IvraCloudItem& child);

 private:
  Task<std::shared_ptr<IIvraStoreItem>> FindAsync(QString name, StorageItemTypes type) override;
  Task<std::shared_ptr<IIvraStoreItem>> findOrFailAsync(QString name, StorageItemTypes type);
  void failIfGone(const CloudResponse& written) const;
  Task<> loadAsync();
  void list(std::vector<CloudItem> children);

  QHash<QString, IvraCloudItem*> _known;  // Every child that there ever was: the tree keeps them.
  std::optional<std::vector<IvraCloudItem*>> _children;
  Framework::SingleTaskRunner<> _load{[this] { return loadAsync(); }};
  QHash<QString, bool> _changedMeanwhile;  // Whether what came or went during a load is there now.
  int _invalidations = 0;
  QHash<QString, QString> _versions;  // By name. Each is good for one upload.
  std::optional<CloudFolderCacheStrategy> _strategy;
  CloudChildrenFetchStrategy _fetchStrategy = CloudChildrenFetchStrategy::Default;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::IvraCloudFolder;
}
