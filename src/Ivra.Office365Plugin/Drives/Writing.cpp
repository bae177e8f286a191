// What changes a drive. The service comes first, and the local copy follows what it has confirmed.
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Cloud::Core::MS;

constexpr Logger logger{"OneDriveForBusinessProvider"};

/// Below that, a file goes in one request.
constexpr qint64 SmallUploadLimit = 3'000'000;
constexpr int Forbidden = 403, NotFound = 404, NameTaken = 409, Locked = 423, DriveFull = 507;
constexpr auto NameTakenCode = "nameAlreadyExists";
constexpr auto OfflineChange = "OneDrive.Error.OfflineChange";
constexpr auto PackageExtension = ".kova";

/// In the user's words, where they can do something about it.
std::exception_ptr explained(const std::exception_ptr& failure, QString name, const char* offlineKey) {
  if (ExtensionOf(name) == PackageExtension) name = StemOf(name);  // A project goes by its name.
  try {
    std::rethrow_exception(failure);
  } catch (const OfflineException&) {
    return std::make_exception_ptr(OfflineException(Res::Format(offlineKey, name)));
  } catch (const GraphException& refusal) {
    const auto because = [&](const char* key) {
      return std::make_exception_ptr(GraphException(refusal.Status, refusal.Code, Res::Format(key, name)));
    };
    if (refusal.Status == DriveFull || refusal.Code == "quotaLimitReached") return because("OneDrive.Error.Full");
    if (refusal.Status == Forbidden) return because("OneDrive.Error.AccessDenied");
    if (refusal.Status == NotFound) return because("OneDrive.Error.Gone");
    if (refusal.Status == Locked || refusal.Code == "resourceModified") return because("OneDrive.Error.Locked");
    if (refusal.Status == NameTaken) return because("OneDrive.Error.NameTaken");
    if (refusal.Status == 429 || refusal.Status == 503 || refusal.Status == 504) return because("OneDrive.Error.Busy");
    const bool isAboutName = refusal.Code == "invalidRequest" || refusal.Code == "invalidName";
    if (refusal.Status == 400 && isAboutName) return because("OneDrive.Error.InvalidName");
  } catch (...) {
  }
  return failure;
}

template <class Response>
Response explained(Response response, const QString& name, const char* offlineKey = "OneDrive.Error.Offline") {
  if (response.Exception) response.Exception = explained(response.Exception, name, offlineKey);
  return response;
}

/// Whether the service may mean the version that an upload has named. It should say 412, but no real one has been
/// tried.
bool mayBeAboutVersion(const CloudResponse& refusal) {
  constexpr std::array answers{400, 409, 412, 500, 501};
  return Framework::Contains(answers, GraphStatusCode(refusal).value_or(0));
}

bool isEmptyFolder(const DriveItem& item) { return item.Folder && item.Folder->ChildCount == 0; }

}  // namespace

Task<CloudResult<OneDriveForBusinessProvider::Folder>> OneDriveForBusinessProvider::AddFolderAsync(
    Folder parent, QString name, ConflictBehavior conflict) {
  const auto self = SharedFrom(this);
  if (conflict == ConflictBehavior::Replace)
    if (const auto known = std::dynamic_pointer_cast<IvraCloudFolder>(co_await parent->TryGetFolderAsync(name)))
      co_return CloudResult<Folder>::Ok(known);
  const QString driveId = parent->ContainerId();
  const auto make = [=, this](QString wanted) -> Task<CloudResult<DriveItem>> {
    const QString parentId = parent->Record().Id;
    const auto added = co_await confirmAsync(
        co_await Cloud::Core::MS::AddFolderAsync(_client, driveId, parentId, wanted, ConflictBehavior::Fail),
        ChildPath(driveId, parentId, wanted), isEmptyFolder);
    if (conflict != ConflictBehavior::Replace || !MatchGraphError(added, NameTakenCode)) co_return added;
    // Somebody has made it since it was last listed. What it holds must stay.
    const auto there = co_await _client->CallAsync<DriveItem>({.Path = ChildPath(driveId, parentId, wanted)}, wanted,
                                                              "AddFolderAsync");
    co_return there.IsSuccess() && !there.Result->File ? there : added;
  };
  const auto made = co_await (conflict == ConflictBehavior::Rename ? makeUnderFreeNameAsync(parent, name, make)
                                                                   : InvokeAsync(make, name));
  if (!made.IsSuccess()) co_return explained(CloudResult<Folder>::WrapKo(made), name);
  CloudItem record = ToData(*made.Result, driveId);
  if (isEmptyFolder(*made.Result)) record.Children.emplace();  // So it is known without a network too.
  const auto store = co_await storeOfAsync(driveId);
  co_await store->AddCloudItemChildAsync(parent->Record(), record);
  co_return CloudResult<Folder>::Ok(std::dynamic_pointer_cast<IvraCloudFolder>(parent->Adopt(record)));
}

Task<CloudResult<OneDriveForBusinessProvider::File>> OneDriveForBusinessProvider::CopyAsync(File file,
                                                                                            Folder destination,
                                                                                            QString newName) {
  const auto self = SharedFrom(this);
  const QString driveId = destination->ContainerId(), name = newName.isEmpty() ? file->Name() : newName;
  const auto failed = [&](const CloudResponse& response) {
    return explained(CloudResult<File>::WrapKo(response), name);
  };
  const auto monitor = co_await StartCopyDriveItemAsync(_client, file->ContainerId(), file->Record().Id, driveId,
                                                        destination->Record().Id, name);
  if (!monitor.IsSuccess()) co_return failed(monitor);
  const auto copied = co_await _client->PollForOperationCompletionAsync(*monitor.Result);
  if (!copied.IsSuccess()) co_return failed(copied);
  const auto item = co_await GetDriveItemWithChildrenAsync(_client, driveId, copied.Result->ResourceId);
  if (!item.IsSuccess()) co_return failed(item);

  const CloudItem record = ToData(*item.Result, driveId);
  std::shared_ptr<IIvraFile> content;
  if (co_await IsCacheFileUpToDateAsync(file))
    content = co_await keepCopyAsync(
        record, (co_await GetContentAsync(file, /*cacheOnly=*/true)).ResultOrCache().value_or(nullptr),
        file->PreferedFormat());
  const auto store = co_await storeOfAsync(driveId);
  co_await store->AddCloudItemChildAsync(destination->Record(), record);
  const auto copy = std::dynamic_pointer_cast<IvraCloudFile>(destination->Adopt(record));
  copy->SetContentFile(content);
  co_return CloudResult<File>::Ok(copy);
}

Task<CloudResponse> OneDriveForBusinessProvider::DeleteAsync(std::shared_ptr<IvraCloudItem> item) {
  const auto self = SharedFrom(this);
  const QString driveId = item->ContainerId();
  const CloudResponse deletion = co_await DeleteDriveItemAsync(_client, driveId, item->Record().Id);
  if (!deletion.IsSuccess()) co_return explained(deletion, item->Record().Name, OfflineChange);
  const auto store = co_await storeOfAsync(driveId);
  co_await store->RemoveCloudItemAsync(item->Record().Id);
  if (const auto file = std::dynamic_pointer_cast<IvraCloudFile>(item))
    co_await DeleteCacheContentFileAsync(file);
  else
    Safe::Forget("DeleteAsync", cleanCacheFilesAsync(driveId));
  co_return deletion;
}

Task<CloudResult<CloudItem>> OneDriveForBusinessProvider::RenameAsync(std::shared_ptr<IvraCloudItem> item,
                                                                      QString newName) {
  const auto self = SharedFrom(this);
  const QString driveId = item->ContainerId();
  const auto renamed = co_await confirmAsync(
      co_await RenameDriveItemAsync(_client, driveId, item->Record().Id, newName), ItemPath(driveId, item->Record().Id),
      [newName](const DriveItem& its) { return its.Name == newName; });
  if (!renamed.IsSuccess()) co_return explained(CloudResult<CloudItem>::WrapKo(renamed), newName, OfflineChange);
  const auto store = co_await storeOfAsync(driveId);
  co_return CloudResult<CloudItem>::Ok(co_await store->UpdateCloudItemAsync(ToData(*renamed.Result, driveId)));
}

CloudResult<CloudItem> OneDriveForBusinessProvider::explainedToWriter(CloudResult<CloudItem> listed,
                                                                      const QString& name) {
  return explained(std::move(listed), name);
}

Task<CloudResult<OneDriveForBusinessProvider::DriveItem>> OneDriveForBusinessProvider::confirmAsync(
    CloudResult<DriveItem> result, QString path, std::function<bool(const DriveItem&)> isDone) {
  const auto self = SharedFrom(this);
  const bool hasAnswer = result.IsSuccess() || GraphStatusCode(result);
  if (hasAnswer || Framework::Is<OperationCanceledException>(result.Exception)) co_return result;
  const auto item = co_await _client->CallAsync<DriveItem>({.Path = path}, "Has it arrived?", "ConfirmAsync");
  co_return item.IsSuccess() && isDone(*item.Result) ? item : result;
}

Task<CloudResult<OneDriveForBusinessProvider::DriveItem>> OneDriveForBusinessProvider::makeUnderFreeNameAsync(
    Folder folder, QString name, std::function<Task<CloudResult<DriveItem>>(QString)> make) {
  constexpr int MaxTries = 5;
  const auto self = SharedFrom(this);
  const QString stem = StemOf(name), extension = ExtensionOf(name);
  for (int tries = 1;; ++tries) {
    const auto made = co_await make(name);
    if (!MatchGraphError(made, NameTakenCode) || tries == MaxTries) co_return made;
    const auto listed = co_await GetDriveItemWithChildrenAsync(_client, folder->ContainerId(), folder->Record().Id);
    if (!listed.IsSuccess()) co_return CloudResult<DriveItem>::WrapKo(listed);
    QStringList names;
    for (const DriveItem& child : listed.Result->Children.value_or(std::vector<DriveItem>())) names.append(child.Name);
    name = Framework::UniqueBaseName(names, stem, extension) + extension;
  }
}

// Uploads

Task<CloudResult<OneDriveForBusinessProvider::File>> OneDriveForBusinessProvider::UploadFileAsync(
    Folder folder, QString name, std::shared_ptr<IIvraFile> source, ConflictBehavior conflict) {
  const auto self = SharedFrom(this);
  const QString version = conflict == ConflictBehavior::Replace ? folder->TakeVersion(name) : QString();
  const auto uploaded = conflict != ConflictBehavior::Rename
                            ? co_await uploadAsync(folder, name, source, conflict, version)
                            : co_await makeUnderFreeNameAsync(folder, name, [=, this](QString free) {
                                return uploadAsync(folder, free, source, ConflictBehavior::Fail);
                              });
  if (!version.isEmpty() && mayBeAboutVersion(uploaded))
    co_return CloudResult<File>::Ko(
        std::make_exception_ptr(AlreadyExistsException(Res::Format("OneDrive.Error.Locked", name))));
  if (!uploaded.IsSuccess()) co_return explained(CloudResult<File>::WrapKo(uploaded), name);
  const CloudItem record = ToData(*uploaded.Result, folder->ContainerId());
  const std::shared_ptr<IIvraFile> content = co_await keepCopyAsync(record, source, {});
  const auto store = co_await storeOfAsync(record.ContainerId);
  co_await store->AddCloudItemChildAsync(folder->Record(), record);
  const auto file = std::dynamic_pointer_cast<IvraCloudFile>(folder->Adopt(record));
  file->SetContentFile(content);
  co_return CloudResult<File>::Ok(file);
}

Task<CloudResult<OneDriveForBusinessProvider::DriveItem>> OneDriveForBusinessProvider::uploadAsync(
    Folder folder, QString name, std::shared_ptr<IIvraFile> source, ConflictBehavior conflict, QString version) {
  const auto self = SharedFrom(this);
  const QString driveId = folder->ContainerId(), folderId = folder->Record().Id;
  const std::shared_ptr<ByteStream> content = co_await source->OpenStreamForReadAsync();
  if (content->Size() == 0)  // A session takes none.
    co_return co_await confirmAsync(co_await PutFileContentAsync(_client, driveId, folderId, name, content, conflict),
                                    ChildPath(driveId, folderId, name),
                                    [](const DriveItem& item) { return item.Size == 0; });
  if (content->Size() < SmallUploadLimit && conflict == ConflictBehavior::Replace)
    co_return co_await PutFileContentAsync(_client, driveId, folderId, name, content, conflict, version);
  for (int tries = 1;; ++tries) {
    const auto session = co_await CreateUploadFileSessionAsync(_client, driveId, folderId, name, conflict, version);
    if (!session.IsSuccess()) co_return CloudResult<DriveItem>::WrapKo(session);
    const auto uploaded = co_await _client->UploadLargeFileAsync(*session.Result, content);
    // The service has forgotten the session, as after days with a closed lid. A folder that is gone takes no other.
    if (GraphStatusCode(uploaded) != NotFound || tries == 2) co_return uploaded;
  }
}

Task<std::shared_ptr<IIvraFile>> OneDriveForBusinessProvider::keepCopyAsync(CloudItem item,
                                                                            std::shared_ptr<IIvraFile> content,
                                                                            QString format) {
  const auto self = SharedFrom(this);
  if (!content) co_return nullptr;
  const Task<std::shared_ptr<IIvraFile>> copying = InvokeAsync([&]() -> Task<std::shared_ptr<IIvraFile>> {
    const auto folder = co_await GetContainerCacheFolderAsync(item.ContainerId);
    const auto copy = co_await folder->CreateFileCopyAsync(ItemContentFileCacheName(item, format),
                                                           NameCollisionOption::ReplaceExisting, content);
    co_await DateCopyAsync(copy, DateOfVersion(item));
    co_return copy;
  });
  if (const auto failure = co_await FailureOf(copying)) {
    logger.Warn("No copy could be kept of " + item.Name, failure);
    co_return nullptr;
  }
  co_return copying.Result();
}

}  // namespace Ivra::Office365Plugin
