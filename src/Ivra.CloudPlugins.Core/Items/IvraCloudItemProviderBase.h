#pragma once
#include "Ivra.CloudPlugins.Core/Items/IvraCloudFile.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"
#include "Ivra.CloudPlugins.Core/Store/CloudLocalStore.h"

namespace Ivra::Cloud::Core {

/// What every provider does alike: weighing the local copy against the service, and keeping the contents of files.
class IvraCloudItemProviderBase : public IIvraCloudItemProvider,
                                  public std::enable_shared_from_this<IvraCloudItemProviderBase> {
 public:
  explicit IvraCloudItemProviderBase(std::shared_ptr<CloudLocalStore> localStore = CloudLocalStore::Instance())
      : _localStore(std::move(localStore)) {}

  Task<CloudResult<std::shared_ptr<IIvraFile>>> GetContentAsync(std::shared_ptr<IvraCloudFile> file,
                                                                bool cacheOnly) final;
  Task<CloudResult<CloudItem>> GetFolderItemAsync(std::shared_ptr<IvraCloudFolder> folder,
                                                  std::optional<CloudFolderCacheStrategy> strategy) final;

  /// See `CloudLocalStore::ClearCacheAsync`.
  virtual Task<> ClearCacheAsync(QString containerStoreId = {}, QString itemId = {});
  Task<std::shared_ptr<CloudContainerStoreFolder>> GetContainerCacheFolderAsync(QString containerStoreId);

  // The contents on this computer. Each is a file named by its item's id; an `extension` is given without its dot.

  virtual QString GetContentFileCacheNameWithoutExtension(const QString& id) const;
  QString ItemContentFileCacheName(const CloudItem& item, const QString& extension = {}) const;
  Task<bool> HasFileCacheAsync(CloudItem item, QString extension = {});
  Task<bool> IsCacheFileUpToDateAsync(std::shared_ptr<IvraCloudFile> file);
  /// By its date and, where that is known, its size. False for null.
  static Task<bool> IsCacheFileUpToDateAsync(std::shared_ptr<IIvraFile> cacheFile, QDateTime date,
                                             std::optional<qint64> size);
  /// What a copy's size must be. Not known for documents and photos, which the service rewrites as it delivers them.
  static std::optional<qint64> SizeOfCopy(const CloudItem& item);
  /// When this version of the file was made. A photo may be older than its item, and than the one that it replaces.
  static QDateTime DateOfVersion(const CloudItem& item) {
    return item.LastModifiedDateTime.toMSecsSinceEpoch() > 0 ? item.LastModifiedDateTime : item.CreatedDateTime;
  }
  /// Gives a copy the date of the version that was asked for. What somebody saves while it arrives is then newer,
  /// whatever this computer's clock says.
  static Task<> DateCopyAsync(std::shared_ptr<IIvraFile> copy, QDateTime version);
  /// Neither fails for a file that cannot be deleted.
  Task<> DeleteCacheContentFileAsync(std::shared_ptr<IvraCloudFile> file);
  /// Deletes those of `cacheFiles` that belong to none of the items.
  Task<> CleanCacheFilesAsync(std::vector<CloudItem> items, std::vector<std::shared_ptr<IIvraStoreItem>> cacheFiles);

 protected:
  virtual QString GetContainerStoreId(const IvraCloudFile& file) const = 0;
  /// As a rule through `HandleCachedRemoteCallAsync`. `path` is the folder's own.
  virtual Task<CloudResult<CloudItem>> GetFolderItemAsync(QString containerId, QString itemId,
                                                          CloudFolderCacheStrategy cacheStrategy,
                                                          CloudChildrenFetchStrategy fetchStrategy, FilePath path) = 0;
  /// As a rule through `DownloadAsync`. `cacheFile` is the outdated copy, or null.
  virtual Task<CloudResult<std::shared_ptr<IIvraFile>>> DownloadContentFromCloudAsync(
      std::shared_ptr<IvraCloudFile> file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder,
      QString cacheFileName, std::shared_ptr<IIvraFile> cacheFile) = 0;

  const std::shared_ptr<CloudLocalStore>& LocalStore() const { return _localStore; }

  /// Fetches what needs no sign-in into the cache folder. What has that name stays until the new content is whole.
  static Task<std::shared_ptr<IIvraFile>> DownloadAsync(QUrl address,
                                                        std::shared_ptr<CloudContainerStoreFolder> cacheFolder,
                                                        QString cacheFileName, std::stop_token token = {});

  /// Answers from the local copy, from the service, or from the first now and from the second in the background. While
  /// the service is silent, the copy does.
  ///  - `readCache()` gives a task of an optional `R`.
  ///  - `remoteCall(std::optional<R> cached)` gives a task of a `CloudResult<T>`.
  ///  - `convert(T)` stores the fresh value, and gives a task of the `R` that was stored.
  template <class R, class T>
  Task<CloudResult<R>> HandleCachedRemoteCallAsync(CloudFolderCacheStrategy strategy,
                                                   std::function<Task<std::optional<R>>()> readCache,
                                                   std::function<Task<CloudResult<T>>(std::optional<R>)> remoteCall,
                                                   std::function<Task<R>(T)> convert, Milliseconds patience = 5s) {
    using enum CloudFolderCacheStrategy;
    const auto self = shared_from_this();
    std::optional<R> cached;
    if (strategy != CloudOnly) cached = co_await readCache();
    if (strategy == CacheOnly || (cached && strategy == PreferCache)) co_return CloudResult<R>::OkCache(cached);
    const bool mustWait = !cached && strategy != CloudOnly;  // There is nothing else to show.
    auto result =
        cached ? CloudResult<R>::OkCache(cached) : CloudResult<R>::Ko(std::make_exception_ptr(OfflineException()));
    if (!mustWait && isSilent()) co_return result;
    const bool mayWait = strategy != PreferCacheWithBackgroundCloud && !isLate();
    const Task<CloudResult<R>> remote = askAsync(cached, remoteCall, convert);
    const Task<bool> answering =
        answersAsync(InvokeAsync([remote]() -> Task<> { co_await FailureOf(remote); }), patience);
    if (mustWait || (mayWait && co_await answering)) co_return co_await remote;
    result.BackgroundTask = std::make_shared<Task<CloudResult<R>>>(remote);
    remote.WhenDone([remote] { logBackgroundFailure(remote.Failure()); });
    co_return result;
  }

 private:
  template <class R, class T>
  static Task<CloudResult<R>> askAsync(std::optional<R> cached,
                                       std::function<Task<CloudResult<T>>(std::optional<R>)> remoteCall,
                                       std::function<Task<R>(T)> convert) {
    CloudResult<T> result = co_await remoteCall(cached);
    if (!result.IsSuccess()) co_return CloudResult<R>::WrapKo(result, cached);
    co_return CloudResult<R>::Ok(co_await convert(*std::move(result.Result)));
  }
  static void logBackgroundFailure(const std::exception_ptr& failure);
  /// Whether that call has ended in time. Who has asked for it by hand, such as by a save, waits for it.
  Task<bool> answersAsync(Task<> call, Milliseconds patience);
  /// Somebody has given up waiting for the service. It may be merely slow: it is still asked, but nobody waits.
  bool isLate() const;
  /// Nor has it answered anything since. Questions would only block the line for those who ask once it is back.
  bool isSilent() const;

  struct CacheEntry {
    std::shared_ptr<CloudContainerStoreFolder> Folder;
    QString Name;
    std::shared_ptr<IIvraFile> File;  // Null where there is none.
  };
  Task<CacheEntry> getFileCacheAsync(std::shared_ptr<IvraCloudFile> file);
  using Content = CloudResult<std::shared_ptr<IIvraFile>>;
  /// Never fails.
  Task<Content> renewAsync(std::shared_ptr<IvraCloudFile> file, CacheEntry entry);
  static Task<bool> isUpToDateAsync(std::shared_ptr<IIvraFile> cacheFile, std::shared_ptr<IvraCloudFile> file);

  std::shared_ptr<CloudLocalStore> _localStore;
  std::optional<Milliseconds> _lateSince;
  QHash<QString, std::weak_ptr<IvraCloudFile>> _opened;  // By the name of their copies.
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::IvraCloudItemProviderBase;
}
