/*
 * Connects one Graph drive with its local copy: requests go out through `_client`, and their
 * results are entered into the store that `StoreAsync` gives. Changes are made in the cloud first
 * and in the store only after they succeeded, so a refused request leaves the local copy as it
 * was. New folders, uploads and copies all end in `takeInAsync`, which records the item and hands
 * it to its parent folder. Where a method keeps `self`, it holds the provider alive while the
 * coroutine is suspended.
 */
#include "Support/Cloud/DriveProvider.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Extensions.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"

namespace Ivra::Testing {

using namespace Cloud::Core::MS;

// Asks the cloud only if the store does not know the drive yet, and stores the answer for the next
// time. A failed request throws here, as the return type has no room for an error.
Task<DriveProvider::Folder> DriveProvider::GetRootAsync() {
  const auto self = SharedFrom(this);
  const auto store = co_await StoreAsync();
  std::optional<CloudContainer> drive = co_await store->GetContainerAsync();
  if (!drive) {
    const auto answer = co_await GetDriveAsync(_client, DriveId);
    drive = co_await store->UpdateCloudContainerAsync(ToData(answer.GetResultOrThrow()));
  }
  // Put together from the drive's own data, so the root item needs no request of its own.
  CloudItem root{.Id = drive->RootItemId, .Name = drive->Name, .Type = CloudStoreItemType::Folder};
  root.ContainerId = drive->Id;
  co_return IvraCloudFolder::Create(root, self);
}

// The token stored with the root marks where the last run ended. Without a stored root an empty
// token is sent.
Task<> DriveProvider::SynchronizeAsync() {
  const auto self = SharedFrom(this);
  const auto store = co_await StoreAsync();
  // Taken before anything is requested, so the store is told when the question was asked and not
  // when the answer arrived.
  const auto asked = store->Now();
  const std::optional<CloudItem> root = co_await store->GetCloudItemWithChildrenByIdAsync();
  auto feed = co_await _client->GetDriveItemDeltaAsync(DriveId, "root", root ? GetDeltaToken(*root) : QString());
  feed.ThrowOnError();
  // The lambda owns the page and a copy of the root, so the background work shares no data with
  // this coroutine. `Result` may be read only after `ThrowOnError` has passed.
  auto deltas =
      co_await RunInBackground([page = *std::move(feed.Result), root] { return ToData(page, DriveId, "root", root); });
  co_await store->DeltaCloudItemsAsync(std::move(deltas), asked);
}

Task<CloudResult<CloudItem>> DriveProvider::GetFolderItemAsync(QString, QString itemId,
                                                               CloudFolderCacheStrategy cacheStrategy,
                                                               CloudChildrenFetchStrategy, FilePath) {
  const auto self = SharedFrom(this);
  const auto store = co_await StoreAsync();
  const auto asked = store->Now();
  // Hands over three steps: read the local copy, ask the cloud, store its answer. Awaiting here,
  // instead of returning the task, keeps `self` alive until they are through, which the captured
  // `this` needs.
  co_return co_await HandleCachedRemoteCallAsync<CloudItem, DriveItem>(
      cacheStrategy, [=] { return store->GetCloudItemWithChildrenByIdAsync(itemId); },
      [=, this](std::optional<CloudItem>) { return GetDriveItemWithChildrenAsync(_client, DriveId, itemId); },
      [=](const DriveItem& item) { return store->UpdateCloudItemAsync(ToData(item, DriveId), asked); });
}

// Works in two steps: first an address that carries its own authorization, then the download from
// it into the cache folder. Without an address nothing is downloaded.
Task<CloudResult<std::shared_ptr<IIvraFile>>> DriveProvider::DownloadContentFromCloudAsync(
    File file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
    std::shared_ptr<IIvraFile>) {
  const auto self = SharedFrom(this);
  const auto address = co_await GetAuthenticatedDownloadUriAsync(file);
  if (!address.IsSuccess()) co_return CloudResult<std::shared_ptr<IIvraFile>>::WrapKo(address);
  co_return CloudResult<std::shared_ptr<IIvraFile>>::Ok(
      co_await DownloadAsync(*address.Result, cacheFolder, cacheFileName));
}

Task<CloudResult<QUrl>> DriveProvider::GetAuthenticatedDownloadUriAsync(File file) {
  return _client->GetPublicContentDownloadUriAsync(DriveId, file->Record().Id, file->PreferedFormat());
}

// Fails in two ways: the request's error is passed on, and bytes that `QImage` cannot decode
// become an error of their own, so a success always carries a picture.
Task<CloudResult<QImage>> DriveProvider::GetFileThumbnailAsync(File file) {
  const auto content = co_await GetLargeThumbnailAsync(_client, DriveId, file->Record().Id);
  if (!content.IsSuccess()) co_return CloudResult<QImage>::WrapKo(content);
  const QImage image = QImage::fromData(co_await (*content.Result)->ToBytesAsync());
  co_return image.isNull() ? CloudResult<QImage>::Ko("No picture") : CloudResult<QImage>::Ok(image);
}

bool DriveProvider::SupportFormat(const IvraCloudFile& file, const QString& format) const {
  return SharePointClientRestV2Base::SupportFormat(file.FileType(), format);
}

bool DriveProvider::IsNotFoundError(const CloudResponse& response) const {
  return MatchGraphError(response, GraphExceptionErrorCodes::ItemNotFound);
}

Task<> DriveProvider::SaveMetadataAsync(CloudItem item) {
  const auto store = co_await StoreAsync();
  co_await store->SaveMetadataAsync(item);
}

// Takes the finished request's result, so callers can pass it on unchecked: an error comes back
// wrapped and touches neither store nor folder. The store is updated before the folder adopts the
// item. As the body stands in this file, the template can be used only here.
template <class Kind>
Task<CloudResult<std::shared_ptr<Kind>>> DriveProvider::takeInAsync(Folder folder, CloudResult<DriveItem> made) {
  using Result = CloudResult<std::shared_ptr<Kind>>;
  const auto self = SharedFrom(this);
  if (!made.IsSuccess()) co_return Result::WrapKo(made);
  const CloudItem record = ToData(*made.Result, DriveId);
  const auto store = co_await StoreAsync();
  co_await store->AddCloudItemChildAsync(folder->Record(), record);
  co_return Result::Ok(std::dynamic_pointer_cast<Kind>(folder->Adopt(record)));
}

Task<CloudResult<DriveProvider::Folder>> DriveProvider::AddFolderAsync(Folder parent, QString name,
                                                                       ConflictBehavior conflict) {
  co_return co_await takeInAsync<IvraCloudFolder>(
      parent, co_await Cloud::Core::MS::AddFolderAsync(_client, DriveId, parent->Record().Id, name, conflict));
}

Task<CloudResult<DriveProvider::File>> DriveProvider::UploadFileAsync(Folder folder, QString name,
                                                                      std::shared_ptr<IIvraFile> source,
                                                                      ConflictBehavior conflict) {
  const auto self = SharedFrom(this);
  const auto content = co_await source->OpenStreamForReadAsync();
  const QString id = folder->Record().Id;
  // An upload session sends ranges of bytes, and an empty file has none, so it is written with a
  // single request.
  if (content->Size() == 0)
    co_return co_await takeInAsync<IvraCloudFile>(folder,
                                                  co_await PutFileContentAsync(_client, DriveId, id, name, content));
  const auto session = co_await CreateUploadFileSessionAsync(_client, DriveId, id, name, conflict);
  if (!session.IsSuccess()) co_return CloudResult<File>::WrapKo(session);
  co_return co_await takeInAsync<IvraCloudFile>(folder,
                                                co_await _client->UploadLargeFileAsync(*session.Result, content));
}

// Graph copies in the background: the first answer only names a monitor, which is polled until the
// copy is done. That result holds just the new item's id, so the item itself is fetched before it
// is taken in.
Task<CloudResult<DriveProvider::File>> DriveProvider::CopyAsync(File file, Folder destination, QString newName) {
  const auto self = SharedFrom(this);
  const auto monitor =
      co_await StartCopyDriveItemAsync(_client, DriveId, file->Record().Id, DriveId, destination->Record().Id, newName);
  if (!monitor.IsSuccess()) co_return CloudResult<File>::WrapKo(monitor);
  const auto copy = co_await _client->PollForOperationCompletionAsync(*monitor.Result);
  if (!copy.IsSuccess()) co_return CloudResult<File>::WrapKo(copy);
  co_return co_await takeInAsync<IvraCloudFile>(
      destination, co_await GetDriveItemWithChildrenAsync(_client, DriveId, copy.Result->ResourceId));
}

Task<CloudResponse> DriveProvider::DeleteAsync(std::shared_ptr<IvraCloudItem> item) {
  const auto self = SharedFrom(this);
  const CloudResponse response = co_await DeleteDriveItemAsync(_client, DriveId, item->Record().Id);
  // Returning here keeps the item in the local copy while it still exists in the cloud.
  if (!response.IsSuccess()) co_return response;
  const auto store = co_await StoreAsync();
  co_await store->RemoveCloudItemAsync(item->Record().Id);
  co_return response;
}

Task<CloudResult<CloudItem>> DriveProvider::RenameAsync(std::shared_ptr<IvraCloudItem> item, QString newName) {
  const auto self = SharedFrom(this);
  const auto renamed = co_await RenameDriveItemAsync(_client, DriveId, item->Record().Id, newName);
  if (!renamed.IsSuccess()) co_return CloudResult<CloudItem>::WrapKo(renamed);
  const auto store = co_await StoreAsync();
  // Stores the item as Graph returned it, not just the wished name, and gives back what the store
  // made of it.
  co_return CloudResult<CloudItem>::Ok(co_await store->UpdateCloudItemAsync(ToData(*renamed.Result, DriveId)));
}

}  // namespace Ivra::Testing
