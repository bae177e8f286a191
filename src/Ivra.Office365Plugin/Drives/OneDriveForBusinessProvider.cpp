#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Cloud::Core::MS;
using enum CloudFolderCacheStrategy;

constexpr Logger logger{"OneDriveForBusinessProvider"};

constexpr int Gone = 410;

struct DeltaResult {
  DriveItemDeltaPage Page;
  bool IsFullResync = false;
};

Task<CloudResult<DeltaResult>> getDeltaItemsFromCloudAsync(SharePointClient client, QString driveId, QString itemId,
                                                           QString token, QString path) {
  logger.Info("Delta " + path +
              (token.isEmpty() ? " > Get children recursively (initial delta)"
                               : " > Get children modifications based on previous delta token"));
  auto answer = co_await client->GetDriveItemDeltaAsync(driveId, itemId, token);
  if (GraphStatusCode(answer) == Gone && !token.isEmpty()) {
    logger.Info("Delta token is not valid anymore (410 Gone), full resync needed.");
    token.clear();
    answer = co_await client->GetDriveItemDeltaAsync(driveId, itemId, token);
  }
  if (answer.IsSuccess())
    logger.Info(Format("Delta {0} > {1} drive item(s) modified.", path, answer.Result->Value.size()));
  co_return CloudResult<DeltaResult>::Wrap(std::move(answer), [isFull = token.isEmpty()](DriveItemDeltaPage page) {
    return DeltaResult{std::move(page), isFull};
  });
}

}  // namespace

// Drives and their tops

Task<CloudResult<CloudContainer>> OneDriveForBusinessProvider::GetMyDriveAsync() {
  const auto self = SharedFrom(this);
  const auto drive = co_await GetMeDefaultDriveAsync(_client);
  if (!drive.IsSuccess()) co_return CloudResult<CloudContainer>::WrapKo(drive);
  const auto store = co_await storeOfAsync(drive.Result->Id);
  co_return CloudResult<CloudContainer>::Ok(co_await store->UpdateCloudContainerAsync(ToData(*drive.Result)));
}

Task<CloudResult<OneDriveForBusinessProvider::Folder>> OneDriveForBusinessProvider::GetSiteDriveRootFolderAsync(
    QString driveId) {
  const auto self = SharedFrom(this);
  const auto store = co_await storeOfAsync(driveId);
  const auto drive = co_await HandleCachedRemoteCallAsync<CloudContainer, Drive>(
      DefaultFolderCacheStrategy(), [=] { return store->GetContainerAsync(); },
      [=, this](std::optional<CloudContainer>) { return GetDriveAsync(_client, driveId); },
      [=](const Drive& answer) { return store->UpdateCloudContainerAsync(ToData(answer)); });
  const std::optional<CloudContainer> container = drive.ResultOrCache();
  if (!container) co_return CloudResult<Folder>::WrapKo(drive);

  Safe::Forget("GetSiteDriveRootFolderAsync", cleanCacheFilesAsync(driveId));
  co_return CloudResult<Folder>::Wrap(
      co_await GetFolderItemAsync(driveId, container->RootItemId, DefaultFolderCacheStrategy(),
                                  CloudChildrenFetchStrategy::Default, FilePath(driveId) / "root"),
      [self](CloudItem root) { return IvraCloudFolder::Create(std::move(root), self); });
}

Task<CloudResult<OneDriveForBusinessProvider::Folder>> OneDriveForBusinessProvider::GetGroupFolderFromItemPathAsync(
    QString groupId, QString path) {
  const auto self = SharedFrom(this);
  const auto item = co_await GetGroupItemWithPathAsync(_client, groupId, path);
  if (!item.IsSuccess()) co_return CloudResult<Folder>::WrapKo(item);
  co_return CloudResult<Folder>::Wrap(
      co_await GetGroupDefaultDriveAsync(_client, groupId),
      [self, item](const Drive& drive) { return IvraCloudFolder::Create(ToData(*item.Result, drive.Id), self); });
}

Task<QString> OneDriveForBusinessProvider::FindParentIdAsync(QString driveId, QString itemId) {
  const auto self = SharedFrom(this);
  const auto store = co_await storeOfAsync(driveId);
  if (const auto known = co_await store->GetCloudItemWithChildrenByIdAsync(itemId); known && !known->ParentId.isEmpty())
    co_return known->ParentId;
  const auto item = co_await GetDriveItemWithChildrenAsync(_client, driveId, itemId);
  co_return item.IsSuccess() ? item.Result->ParentReference.Id : QString();
}

Task<> OneDriveForBusinessProvider::cleanCacheFilesAsync(QString driveId) {
  const auto self = SharedFrom(this);
  const auto store = co_await storeOfAsync(driveId);
  std::vector<CloudItem> items = co_await store->GetAllCloudItemsAsync();
  std::vector<std::shared_ptr<IIvraStoreItem>> files;
  for (const auto& file : co_await store->CacheFolder()->GetFilesAsync()) files.push_back(file);
  co_await CleanCacheFilesAsync(std::move(items), std::move(files));
}

// Listing

Task<CloudResult<CloudItem>> OneDriveForBusinessProvider::GetFolderItemAsync(QString driveId, QString itemId,
                                                                             CloudFolderCacheStrategy cacheStrategy,
                                                                             CloudChildrenFetchStrategy fetchStrategy,
                                                                             FilePath path) {
  const auto self = SharedFrom(this);
  if (fetchStrategy == CloudChildrenFetchStrategy::AllChildren)
    co_return co_await getSynchronizedItemAsync(driveId, itemId, cacheStrategy, path);
  const auto store = co_await storeOfAsync(driveId);
  const auto asked = store->Now();
  auto listed = co_await HandleCachedRemoteCallAsync<CloudItem, DriveItem>(
      cacheStrategy, [=] { return store->GetCloudItemWithChildrenByIdAsync(itemId); },
      [=, this](std::optional<CloudItem>) { return GetDriveItemWithChildrenAsync(_client, driveId, itemId); },
      [=](const DriveItem& item) { return store->UpdateCloudItemAsync(ToData(item, driveId), asked); });
  co_return cacheStrategy == CloudOnly ? explainedToWriter(std::move(listed), path.Name()) : std::move(listed);
}

/// With all that lies below: the first time by one feed of everything, from then on by what has changed.
Task<CloudResult<CloudItem>> OneDriveForBusinessProvider::getSynchronizedItemAsync(QString driveId, QString itemId,
                                                                                   CloudFolderCacheStrategy strategy,
                                                                                   FilePath path) {
  const auto self = SharedFrom(this);
  const auto store = co_await storeOfAsync(driveId);
  const auto read = [=] { return store->GetCloudItemWithChildrenByIdAsync(itemId); };
  const std::optional<CloudItem> known = co_await read();
  const bool isFirst = !known || GetDeltaToken(*known).isEmpty();
  if (strategy != CacheOnly && isFirst) {
    logger.Info("Get folder item " + path.ToString() +
                " > Fetch all children strategy > First delta request, prefer cloud even if cached.");
    strategy = PreferCloud;
  }
  const auto asked = store->Now();
  const auto write = [=](DeltaResult delta) -> Task<CloudItem> {
    const bool isFullResync = delta.IsFullResync;
    auto deltas = co_await RunInBackground(
        [page = std::move(delta.Page), driveId, itemId, known] { return ToData(page, driveId, itemId, known); });
    co_await (isFullResync ? store->ResyncCloudItemsAsync(itemId, std::move(deltas), asked)
                           : store->DeltaCloudItemsAsync(std::move(deltas), asked));
    if (const auto stored = co_await read()) co_return *stored;
    throw CloudException("The folder is not in its own list.");
  };
  co_return co_await HandleCachedRemoteCallAsync<CloudItem, DeltaResult>(
      strategy, read,
      [=, this](std::optional<CloudItem> cached) {
        return getDeltaItemsFromCloudAsync(_client, driveId, itemId, cached ? GetDeltaToken(*cached) : QString(),
                                           path.ToString());
      },
      write, /*patience=*/isFirst ? 10min : 10s);  // The service may have to think.
}

// Contents

Task<CloudResult<std::shared_ptr<IIvraFile>>> OneDriveForBusinessProvider::DownloadContentFromCloudAsync(
    File file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
    std::shared_ptr<IIvraFile>) {
  using Result = CloudResult<std::shared_ptr<IIvraFile>>;
  const auto self = SharedFrom(this);
  const auto address = co_await GetAuthenticatedDownloadUriAsync(file);
  if (!address.IsSuccess()) co_return Result::WrapKo(address);
  co_return Result::Ok(co_await DownloadAsync(*address.Result, cacheFolder, cacheFileName));
}

Task<CloudResult<QUrl>> OneDriveForBusinessProvider::GetAuthenticatedDownloadUriAsync(File file) {
  return _client->GetPublicContentDownloadUriAsync(file->ContainerId(), file->Record().Id, file->PreferedFormat());
}

Task<CloudResult<QImage>> OneDriveForBusinessProvider::GetFileThumbnailAsync(File file) {
  return GetThumbnailPictureAsync(_client, file->ContainerId(), file->Record().Id);
}

bool OneDriveForBusinessProvider::SupportFormat(const IvraCloudFile& file, const QString& format) const {
  const bool isPresentation = file.FileType() == ".pptx" || file.FileType() == ".ppsx";
  if (isPresentation && !EnablePptToPdfConversion && format.compare("pdf", Qt::CaseInsensitive) == 0) return false;
  return SharePointClientRestV2Base::SupportFormat(file.FileType(), format);
}

bool OneDriveForBusinessProvider::IsNotFoundError(const CloudResponse& response) const {
  return MatchGraphError(response, GraphExceptionErrorCodes::ItemNotFound);
}

Task<> OneDriveForBusinessProvider::SaveMetadataAsync(CloudItem item) {
  const auto store = co_await storeOfAsync(item.ContainerId);
  co_await store->SaveMetadataAsync(item);
}

// The application's own files

Task<CloudResult<Json>> OneDriveForBusinessProvider::ReadAppDataAsync(QString name) {
  const auto content = co_await GetAppDataFileContentAsync(_client, name + ".json");
  if (!content.IsSuccess()) co_return CloudResult<Json>::WrapKo(content);
  try {
    co_return CloudResult<Json>::Ok(ParseJson(co_await (*content.Result)->ToBytesAsync()));
  } catch (const std::exception&) {
    co_return CloudResult<Json>::Ko(std::current_exception());
  }
}

Task<CloudResponse> OneDriveForBusinessProvider::WriteAppDataAsync(QString name, Json value) {
  const auto content = std::make_shared<Framework::MemoryStream>(PrintJson(value));
  co_return co_await SetAppDataFileContentAsync(_client, name + ".json", content);
}

}  // namespace Ivra::Office365Plugin
