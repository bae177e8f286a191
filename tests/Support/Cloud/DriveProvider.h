/*
 * Declares a provider that serves a single fixed drive through a shared Graph client and a local
 * store. The base class drives reading and caching through the overrides, while the writing
 * methods are called directly through their interface. Create it as a shared object, since its
 * coroutines take shared ownership of it while they run.
 */
#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"

namespace Ivra::Testing {

/// One drive of Microsoft Graph: the least that a provider has to add to the library's part.
class DriveProvider final : public IvraCloudItemProviderBase,
                            public IIvraCloudItemWriteProvider,
                            public Cloud::Core::IIvraCloudItemAuthenticatedDownloadUriProvider {
 public:
  using Client = std::shared_ptr<SharePointClientRestV2Base>;
  using File = std::shared_ptr<IvraCloudFile>;
  using Folder = std::shared_ptr<IvraCloudFolder>;

  // Only keeps its two partners; nothing is requested or loaded before the first call.
  DriveProvider(std::shared_ptr<CloudLocalStore> localStore, Client client)
      : IvraCloudItemProviderBase(std::move(localStore)), _client(std::move(client)) {}

  /// The drive's top, from the local copy where it is there.
  Task<Folder> GetRootAsync();
  /// Fetches the changes since the last time.
  Task<> SynchronizeAsync();

  // Open to change, so a test can switch between cloud and cache on the same provider; the
  // override below reads it anew at each call.
  CloudFolderCacheStrategy Strategy = CloudFolderCacheStrategy::PreferCloud;

  CloudFolderCacheStrategy DefaultFolderCacheStrategy() const override { return Strategy; }
  Task<CloudResult<QImage>> GetFileThumbnailAsync(File file) override;
  bool SupportFormat(const IvraCloudFile& file, const QString& format) const override;
  bool IsNotFoundError(const CloudResponse& response) const override;
  Task<> SaveMetadataAsync(CloudItem item) override;

  Task<CloudResult<Folder>> AddFolderAsync(Folder parent, QString name, ConflictBehavior conflict) override;
  Task<CloudResult<File>> CopyAsync(File file, Folder destination, QString newName) override;
  Task<CloudResponse> DeleteAsync(std::shared_ptr<IvraCloudItem> item) override;
  Task<CloudResult<File>> UploadFileAsync(Folder folder, QString name, std::shared_ptr<IIvraFile> source,
                                          ConflictBehavior conflict) override;
  Task<CloudResult<CloudItem>> RenameAsync(std::shared_ptr<IvraCloudItem> item, QString newName) override;

  Task<CloudResult<QUrl>> GetAuthenticatedDownloadUriAsync(File file) override;

  // Called at the start of each operation instead of keeping the store in a field, so the local
  // store stays the one place that owns and loads it.
  Task<std::shared_ptr<CloudContainerStore>> StoreAsync() {
    return LocalStore()->GetOrLoadContainerStoreAsync(DriveId);
  }

  // Serves both as the drive's id in requests and as the key of its local store, so the two must
  // stay equal.
  static constexpr auto DriveId = "d1";

 private:
  // The file does not matter, because all files here come from the one drive.
  QString GetContainerStoreId(const IvraCloudFile&) const override { return DriveId; }
  Task<CloudResult<CloudItem>> GetFolderItemAsync(QString containerId, QString itemId,
                                                  CloudFolderCacheStrategy cacheStrategy,
                                                  CloudChildrenFetchStrategy fetchStrategy, FilePath path) override;
  Task<CloudResult<std::shared_ptr<IIvraFile>>> DownloadContentFromCloudAsync(
      File file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
      std::shared_ptr<IIvraFile> cacheFile) override;
  /// Enters what was made into the local copy.
  template <class Kind>
  Task<CloudResult<std::shared_ptr<Kind>>> takeInAsync(Folder folder, CloudResult<Cloud::Core::MS::DriveItem> made);

  Client _client;
};

}  // namespace Ivra::Testing
