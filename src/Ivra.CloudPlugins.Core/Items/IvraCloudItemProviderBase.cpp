#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"

#include <QUuid>

#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"IvraCloudItemProvider"};

/// After this long without a byte, a download counts as dead.
constexpr auto LongestSilence = 2min;

constexpr auto UnfinishedExtension = ".part";
/// What nobody has written to for that long was left behind by a program that died.
constexpr auto AbandonedAfterSeconds = 24 * 60 * 60;

/// To which a copy's date is rounded up: some memory sticks keep only even seconds.
constexpr qint64 DateStep = 2000;

QString identityOf(const CloudItem& item) { return item.FileCacheId.isEmpty() ? item.Id : item.FileCacheId; }

Task<> transferAsync(QUrl address, FilePath file, std::stop_token token) {
  const auto http = Resolve<Framework::HttpClientService>();
  Platform::HttpTransfer transfer(
      http->Client(),
      {.What = Platform::TransferRequest::Kind::ResumableDownload, .Url = std::move(address), .File = std::move(file)});
  const TaskSource<Platform::TransferOutcome> end;
  QObject::connect(&transfer, &Platform::HttpTransfer::Finished,
                   [end](const Platform::TransferOutcome& outcome) { end.SetResult(outcome); });
  Timer stall;
  const auto watch = [&] {
    stall.Start(LongestSilence, [end] { end.SetResult({.Error = QNetworkReply::TimeoutError}); });
  };
  QObject::connect(&transfer, &Platform::HttpTransfer::Progressed, watch);
  watch();
  const Platform::TransferOutcome outcome = co_await WaitAsync(end.GetTask(), std::move(token));
  if (!outcome.Succeeded()) std::rethrow_exception(NetworkFailureOf(outcome));
}

Task<bool> isObsoleteAsync(std::shared_ptr<IIvraStoreItem> file, QSet<QString> kept) {
  const QString name = file->Name();
  for (const char* own : {"", "-wal", "-shm"})
    if (name.endsWith(CloudContainerStore::StoreDbFileExtension + QString(own))) co_return false;
  // An interrupted transfer of a listed file goes on: "{name}.dl" of a large one, "{name}.tmp" of a small one.
  if ((name.endsWith(".dl") || name.endsWith(".tmp")) && kept.contains(StemOf(StemOf(name)))) co_return false;
  if (!name.endsWith(UnfinishedExtension)) co_return !kept.contains(StemOf(name));
  const IvraBasicProperties facts = co_await file->GetBasicPropertiesAsync();
  co_return facts.DateModified.secsTo(QDateTime::currentDateTimeUtc()) > AbandonedAfterSeconds;
}

Task<> deleteObsoleteAsync(std::shared_ptr<IIvraStoreItem> file) {
  if (const auto failure = co_await Framework::FailureOf(file->DeleteAsync()))
    logger.Warn("Failed to delete " + file->Name(), failure);
}

}  // namespace

void IvraCloudItemProviderBase::logBackgroundFailure(const std::exception_ptr& failure) {
  if (failure) logger.Warn("An error occured while getting item from cloud in background (" + MessageOf(failure) + ")");
}

Task<bool> IvraCloudItemProviderBase::answersAsync(Task<> call, Milliseconds patience) {
  const auto self = shared_from_this();
  co_await FailureOf(UserAction::Current() ? call : WithTimeout(call, patience, {}));
  const bool hasAnswered = call.IsDone();
  if (!hasAnswered && !isLate()) _lateSince = Clock::Current().Elapsed();
  call.WhenDone([self] { self->_lateSince.reset(); });
  co_return hasAnswered;
}

bool IvraCloudItemProviderBase::isLate() const {
  return _lateSince && !UserAction::Current() && Clock::Current().Elapsed() - *_lateSince < 30s;
}

bool IvraCloudItemProviderBase::isSilent() const {
  return isLate() && Clock::Current().Elapsed() - *_lateSince >= 2500ms;
}

Task<CloudResult<CloudItem>> IvraCloudItemProviderBase::GetFolderItemAsync(
    std::shared_ptr<IvraCloudFolder> folder, std::optional<CloudFolderCacheStrategy> strategy) {
  return GetFolderItemAsync(folder->ContainerId(), folder->Record().Id, strategy.value_or(folder->CacheStrategy()),
                            folder->PreferedChildrenFetchStrategy(), folder->Path());
}

Task<> IvraCloudItemProviderBase::ClearCacheAsync(QString containerStoreId, QString itemId) {
  return _localStore->ClearCacheAsync(std::move(containerStoreId), std::move(itemId));
}

Task<std::shared_ptr<CloudContainerStoreFolder>> IvraCloudItemProviderBase::GetContainerCacheFolderAsync(
    QString containerStoreId) {
  co_return (co_await _localStore->GetOrLoadContainerStoreAsync(std::move(containerStoreId)))->CacheFolder();
}

QString IvraCloudItemProviderBase::GetContentFileCacheNameWithoutExtension(const QString& id) const {
  return Framework::Hash(id);
}

QString IvraCloudItemProviderBase::ItemContentFileCacheName(const CloudItem& item, const QString& extension) const {
  QString ending = extension.isEmpty() ? ExtensionOf(item.Name) : extension;
  if (ending.startsWith('.')) ending.remove(0, 1);
  const QString name = GetContentFileCacheNameWithoutExtension(identityOf(item));
  return ending.isEmpty() ? name : name + '.' + ending;
}

Task<IvraCloudItemProviderBase::CacheEntry> IvraCloudItemProviderBase::getFileCacheAsync(
    std::shared_ptr<IvraCloudFile> file) {
  const auto self = shared_from_this();
  CacheEntry entry;
  entry.Name = ItemContentFileCacheName(file->Record(), file->PreferedFormat());
  entry.Folder = co_await GetContainerCacheFolderAsync(GetContainerStoreId(*file));
  entry.File = co_await entry.Folder->TryGetFileAsync(entry.Name);
  _opened.insert(entry.Name, file);
  co_return entry;
}

Task<CloudResult<std::shared_ptr<IIvraFile>>> IvraCloudItemProviderBase::GetContentAsync(
    std::shared_ptr<IvraCloudFile> file, bool cacheOnly) {
  const auto self = shared_from_this();
  const CacheEntry entry = co_await getFileCacheAsync(file);
  const auto cached = entry.File ? std::optional(entry.File) : std::nullopt;
  if (cacheOnly || co_await isUpToDateAsync(entry.File, file)) co_return Content::OkCache(cached);

  const Content old = Content::Ko(std::make_exception_ptr(OfflineException()), cached);
  if (cached && isSilent()) co_return old;
  const Task<Content> renewal = renewAsync(file, entry);
  while (cached && !renewal.IsDone()) {
    co_await FailureOf(WithTimeout(renewal, 500ms, {}));
    if (!renewal.IsDone() && isSilent()) co_return old;  // What still arrives serves the next reader.
  }
  co_return co_await renewal;
}

Task<IvraCloudItemProviderBase::Content> IvraCloudItemProviderBase::renewAsync(std::shared_ptr<IvraCloudFile> file,
                                                                               CacheEntry entry) {
  const auto self = shared_from_this();
  const auto old = entry.File ? std::optional(entry.File) : std::nullopt;
  const QDateTime version = DateOfVersion(file->Record());
  try {
    Content result = co_await DownloadContentFromCloudAsync(file, entry.Folder, entry.Name, entry.File);
    if (result.IsSuccess()) co_await DateCopyAsync(*result.Result, version);
    if (!result.IsSuccess() && !result.Cache) result.Cache = old;
    co_return result;
  } catch (const std::exception&) {
    co_return Content::Ko(std::current_exception(), old);
  }
}

Task<std::shared_ptr<IIvraFile>> IvraCloudItemProviderBase::DownloadAsync(
    QUrl address, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
    std::stop_token token) {
  const QString unique = QUuid::createUuid().toString(QUuid::Id128).first(8);
  const FilePath unfinished = cacheFolder->Path() / (cacheFileName + '.' + unique + UnfinishedExtension);
  if (const auto failure = co_await Framework::FailureOf(transferAsync(std::move(address), unfinished, token))) {
    co_await Framework::FailureOf(WriteDisk({unfinished}, [unfinished] { Disk::Delete(unfinished); }));
    std::rethrow_exception(failure);
  }
  co_return co_await cacheFolder->TakeInAsync(unfinished, cacheFileName);
}

std::optional<qint64> IvraCloudItemProviderBase::SizeOfCopy(const CloudItem& item) {
  static const QStringList rewritten{".doc", ".docx", ".heic", ".jpeg", ".jpg",  ".one", ".ppsx",
                                     ".ppt", ".pptx", ".vsdx", ".xls",  ".xlsm", ".xlsx"};
  return rewritten.contains(ExtensionOf(item.Name).toLower()) ? std::nullopt : std::optional(item.Size);
}

Task<bool> IvraCloudItemProviderBase::IsCacheFileUpToDateAsync(std::shared_ptr<IIvraFile> cacheFile, QDateTime date,
                                                               std::optional<qint64> size) {
  if (!cacheFile) co_return false;
  const IvraBasicProperties facts = co_await cacheFile->GetBasicPropertiesAsync();
  if (facts.DateModified < date || (size && facts.Size != *size)) co_return false;
  // Somebody may have put an older photo in its place. A copy without a rounded date has that of its arrival.
  const bool isDated = facts.DateModified.toMSecsSinceEpoch() % DateStep == 0;
  co_return size || !isDated || date.msecsTo(facts.DateModified) < 2 * DateStep;
}

Task<> IvraCloudItemProviderBase::DateCopyAsync(std::shared_ptr<IIvraFile> copy, QDateTime version) {
  const std::optional<FilePath> path = copy->DiskPath();
  if (!path) co_return;  // The database dates its small files itself.
  const qint64 date = (version.toMSecsSinceEpoch() + DateStep - 1) / DateStep * DateStep;
  co_await WriteDisk({*path}, [path, date] { Disk::OpenFile(*path, Disk::OpenFile::Mode::Update).SetModified(date); });
}

Task<bool> IvraCloudItemProviderBase::isUpToDateAsync(std::shared_ptr<IIvraFile> cacheFile,
                                                      std::shared_ptr<IvraCloudFile> file) {
  const CloudItem& record = file->Record();
  // A converted content has a size of its own.
  const auto size = file->PreferedFormat().isEmpty() ? SizeOfCopy(record) : std::nullopt;
  return IsCacheFileUpToDateAsync(std::move(cacheFile), DateOfVersion(record), size);
}

Task<bool> IvraCloudItemProviderBase::IsCacheFileUpToDateAsync(std::shared_ptr<IvraCloudFile> file) {
  co_return co_await isUpToDateAsync((co_await getFileCacheAsync(file)).File, file);
}

Task<bool> IvraCloudItemProviderBase::HasFileCacheAsync(CloudItem item, QString extension) {
  const auto self = shared_from_this();
  if (item.HasCacheFile) co_return *item.HasCacheFile;
  const auto folder = co_await GetContainerCacheFolderAsync(item.ContainerId);
  co_return co_await folder->FileExistsAsync(ItemContentFileCacheName(item, extension));
}

Task<> IvraCloudItemProviderBase::DeleteCacheContentFileAsync(std::shared_ptr<IvraCloudFile> file) {
  const CacheEntry entry = co_await getFileCacheAsync(file);
  if (!entry.File) co_return;
  if (const auto failure = co_await Framework::FailureOf(entry.File->DeleteAsync()))
    logger.Warn("Failed to delete cache file " + entry.File->Path().ToString() + ": " + MessageOf(failure));
  else
    file->SetContentFile(nullptr);
}

Task<> IvraCloudItemProviderBase::CleanCacheFilesAsync(std::vector<CloudItem> items,
                                                       std::vector<std::shared_ptr<IIvraStoreItem>> cacheFiles) {
  const auto self = shared_from_this();
  QSet<QString> kept;
  for (const CloudItem& item : items) kept.insert(GetContentFileCacheNameWithoutExtension(identityOf(item)));
  // An open project may show what somebody has deleted in the cloud, and have it from here alone.
  _opened.removeIf([](const auto& file) { return file.value().expired(); });
  for (const QString& name : _opened.keys()) kept.insert(StemOf(name));
  std::vector<std::shared_ptr<IIvraStoreItem>> obsolete;
  for (const auto& file : cacheFiles)
    if (co_await isObsoleteAsync(file, kept)) obsolete.push_back(file);
  if (obsolete.empty()) co_return logger.Info("File cache does not contain any obsolete file.");
  logger.Info(Format("Delete {0} cache files that are not used anymore.", obsolete.size()));
  std::vector<Task<>> deletions;
  for (const auto& file : obsolete) deletions.push_back(deleteObsoleteAsync(file));
  co_await WhenAll(std::move(deletions));
}

}  // namespace Ivra::Cloud::Core
