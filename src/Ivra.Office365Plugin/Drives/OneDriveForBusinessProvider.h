#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Extensions.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"

namespace Ivra::Office365Plugin {

/// All drives that the user's account reaches. Each has a local copy, from which its folders open at once while the
/// service is asked for what has changed: the next listing shows that.
class OneDriveForBusinessProvider final : public IvraCloudItemProviderBase,
                                          public IIvraCloudItemWriteProvider,
                                          public ICloudAppDataProvider,
                                          public Cloud::Core::IIvraCloudItemAuthenticatedDownloadUriProvider {
 public:
  using Client = Cloud::Core::MS::SharePointClient;
  using File = std::shared_ptr<IvraCloudFile>;
  using Folder = std::shared_ptr<IvraCloudFolder>;

  explicit OneDriveForBusinessProvider(Client client,
                                       std::shared_ptr<CloudLocalStore> localStore = CloudLocalStore::Instance())
      : IvraCloudItemProviderBase(std::move(localStore)), _client(std::move(client)) {}

  /// Whether the service may convert PowerPoint files.
  bool EnablePptToPdfConversion = false;

  // Drives and their tops (OneDriveForBusinessProvider.cpp).

  Task<CloudResult<CloudContainer>> GetMyDriveAsync();
  Task<CloudResult<Folder>> GetSiteDriveRootFolderAsync(QString driveId);
  /// A folder of the group's own drive, such as that of a Teams channel.
  Task<CloudResult<Folder>> GetGroupFolderFromItemPathAsync(QString groupId, QString path);
  /// The folder in which the item lies. Empty where it cannot be found out.
  Task<QString> FindParentIdAsync(QString driveId, QString itemId);

  // Reading.

  CloudFolderCacheStrategy DefaultFolderCacheStrategy() const override {
    return CloudFolderCacheStrategy::PreferCacheWithBackgroundCloud;
  }
  Task<CloudResult<QImage>> GetFileThumbnailAsync(File file) override;
  Task<CloudResult<QUrl>> GetAuthenticatedDownloadUriAsync(File file) override;
  bool SupportFormat(const IvraCloudFile& file, const QString& format) const override;
  bool IsNotFoundError(const CloudResponse& response) const override;
  Task<> SaveMetadataAsync(CloudItem item) override;

  // Writing (Writing.cpp). A failure tells the user what to do, and the service has confirmed whatever succeeds.

  Task<CloudResult<Folder>> AddFolderAsync(Folder parent, QString name, ConflictBehavior conflict) override;
  Task<CloudResult<File>> CopyAsync(File file, Folder destination, QString newName) override;
  Task<CloudResponse> DeleteAsync(std::shared_ptr<IvraCloudItem> item) override;
  Task<CloudResult<File>> UploadFileAsync(Folder folder, QString name, std::shared_ptr<IIvraFile> source,
                                          ConflictBehavior conflict) override;
  Task<CloudResult<CloudItem>> RenameAsync(std::shared_ptr<IvraCloudItem> item, QString newName) override;

 private:
  using DriveItem = Cloud::Core::MS::DriveItem;

  Task<std::shared_ptr<CloudContainerStore>> storeOfAsync(QString driveId) {
    return LocalStore()->GetOrLoadContainerStoreAsync(std::move(driveId));
  }
  Task<> cleanCacheFilesAsync(QString driveId);

  QString GetContainerStoreId(const IvraCloudFile& file) const override { return file.ContainerId(); }
  Task<CloudResult<CloudItem>> GetFolderItemAsync(QString driveId, QString itemId,
                                                  CloudFolderCacheStrategy cacheStrategy,
                                                  CloudChildrenFetchStrategy fetchStrategy, FilePath path) override;
  Task<CloudResult<CloudItem>> getSynchronizedItemAsync(QString driveId, QString itemId,
                                                        CloudFolderCacheStrategy strategy, FilePath path);
  Task<CloudResult<std::shared_ptr<IIvraFile>>> DownloadContentFromCloudAsync(
      File file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
      std::shared_ptr<IIvraFile> cacheFile) override;

  /// Under a name of our own choice, where one is to be found: had the service chosen it, nobody could ask for the item
  /// if its answer was lost, and a second try would leave two. `make` takes a name, and fails where that is taken.
  Task<CloudResult<DriveItem>> makeUnderFreeNameAsync(Folder folder, QString name,
                                                      std::function<Task<CloudResult<DriveItem>>(QString)> make);
  /// Whether only the answer was lost: then the item at that path is what was asked for.
  Task<CloudResult<DriveItem>> confirmAsync(CloudResult<DriveItem> result, QString path,
                                            std::function<bool(const DriveItem&)> isDone);
  Task<CloudResult<DriveItem>> uploadAsync(Folder folder, QString name, std::shared_ptr<IIvraFile> source,
                                           ConflictBehavior conflict, QString version = {});
  /// A folder's listing, for whoever is about to write into it.
  static CloudResult<CloudItem> explainedToWriter(CloudResult<CloudItem> listed, const QString& name);
  /// Null where that fails: the file is then fetched when it is read.
  Task<std::shared_ptr<IIvraFile>> keepCopyAsync(CloudItem item, std::shared_ptr<IIvraFile> content, QString format);

  Task<CloudResult<Json>> ReadAppDataAsync(QString name) override;
  Task<CloudResponse> WriteAppDataAsync(QString name, Json value) override;

  Client _client;
};

}  // namespace Ivra::Office365Plugin
