#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointAuthenticationBase.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"
#include "Ivra.Framework/Core/Async/SingleTaskRunner.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"
#include "Ivra.SharePointPlugin/Library/SharePointSourceRelativeId.h"
#include "Ivra.SharePointPlugin/Library/SharepointSettingSourceData.h"

namespace Ivra::SharePointPlugin {

/// `Auto` lists the library only where its list was never read.
enum class SharePointRefreshMetadataBehavior { Auto, Refresh };
/// `Auto` fetches the contents only until they have all been here once, and only if "initialFullSync" is set.
enum class SharePointDownloadUncachedItemsBehavior { Auto, Explicit, Ignore };

/// What a provider is made of.
struct SharePointLibrary {
  SharePointSourceRelativeId Id;
  std::shared_ptr<SharePointAuthenticationBase> Authentication;
  std::shared_ptr<const MetadataContainer> Settings;  ///< The plug-in's section.
  SharepointSettingSourceData Source;
};

/// One document library. It is read from its local copy alone, and updates bring that up to date: first the list, then
/// the content of each file.
class SharePointSourceProviderBase : public IvraCloudItemProviderBase {
 public:
  using Folder = std::shared_ptr<IvraCloudFolder>;

  /// A second request joins the update that runs.
  Task<BackgroundUpdateEndStatus> UpdateSourceItemsCacheAsync(UIProgress progress, SourceCacheUpdateMode mode);
  Task<CloudResult<Folder>> GetRootFolderAsync(UIProgress progress);
  /// When all contents were last here.
  Task<std::optional<QDateTime>> GetLastBackgroundFullUpdateDateAsync();

  CloudFolderCacheStrategy DefaultFolderCacheStrategy() const override { return CloudFolderCacheStrategy::CacheOnly; }
  bool SupportFormat(const IvraCloudFile&, const QString&) const override { return false; }
  bool IsNotFoundError(const CloudResponse&) const override { return false; }
  Task<> SaveMetadataAsync(CloudItem item) override;
  /// The service's own identifier, as far as it can name a file.
  QString GetContentFileCacheNameWithoutExtension(const QString& id) const override;

 protected:
  /// `className` is for the log.
  SharePointSourceProviderBase(const QString& className, SharePointLibrary library,
                               std::shared_ptr<CloudLocalStore> localStore);

  /// Fetches the list, and stores it once it is whole. Throws what goes wrong.
  virtual Task<> RefreshMetadataAsync(std::shared_ptr<CloudContainerStore> store, std::stop_token token) = 0;
  /// Asked with the source's credentials.
  virtual QUrl GetContentDownloadUri(const CloudItem& item) const = 0;

  template <class T>
  T GetSetting(const QString& key, T fallback = {}) const {
    if (const Json* own = _library.Source.Settings.FindExact(key))
      if (const auto value = TryFromJson<T>(*own)) return *value;
    return _library.Settings ? _library.Settings->GetValue<T>(key, fallback) : fallback;
  }

  const SharePointLibrary& Library() const { return _library; }
  Logger Log() const { return Logger(_loggerName.constData()); }
  Task<std::shared_ptr<CloudContainerStore>> StoreAsync() {
    return LocalStore()->GetOrLoadContainerStoreAsync(_library.Id.DocumentLibraryUrl());
  }
  /// A text of the string table, in front of which the first update says what it is.
  void ReportStep(const char* key, bool isFirstSync);

 private:
  Task<BackgroundUpdateEndStatus> ensureLocalStateAsync(SharePointRefreshMetadataBehavior refresh,
                                                        SharePointDownloadUncachedItemsBehavior download,
                                                        UIProgress progress);
  Task<BackgroundUpdateEndStatus> refreshMetadataAsync();
  Task<BackgroundUpdateEndStatus> downloadUncachedItemsContentAsync();
  Task<BackgroundUpdateEndStatus> downloadAllAsync(std::shared_ptr<CloudContainerStore> store, std::stop_token token);
  /// Of these files, those without an up-to-date copy.
  Task<std::vector<CloudItem>> checkAndCleanCacheFilesAsync(std::shared_ptr<CloudContainerStore> store,
                                                            std::vector<CloudItem> files);
  void report(std::optional<QString> message, std::optional<double> progress, QString details);

  QString GetContainerStoreId(const IvraCloudFile&) const final { return _library.Id.DocumentLibraryUrl(); }
  Task<CloudResult<CloudItem>> GetFolderItemAsync(QString containerId, QString itemId, CloudFolderCacheStrategy,
                                                  CloudChildrenFetchStrategy, FilePath path) final;
  Task<CloudResult<std::shared_ptr<IIvraFile>>> DownloadContentFromCloudAsync(
      std::shared_ptr<IvraCloudFile> file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder,
      QString cacheFileName, std::shared_ptr<IIvraFile> cacheFile) final;

  const QByteArray _loggerName;
  SharePointLibrary _library;
  SingleTaskRunner<BackgroundUpdateEndStatus> _refresh{[this] { return refreshMetadataAsync(); }};
  SingleTaskRunner<BackgroundUpdateEndStatus> _download{[this] { return downloadUncachedItemsContentAsync(); }};
  std::stop_source _stop;
  UIProgress _progress;  // The latest caller's.
  std::exception_ptr _lastError;
  Subscription _clearing;
};

}  // namespace Ivra::SharePointPlugin
