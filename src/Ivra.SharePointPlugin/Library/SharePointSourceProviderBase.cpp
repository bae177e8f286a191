/*
 * Keeps a local copy of one SharePoint library, its item list and its file contents, and answers
 * folder reads from that copy. Updates and reads meet in `ensureLocalStateAsync`, which chooses
 * between refreshing the list, downloading contents, waiting for a run or doing nothing. The list
 * must come first, since the download walks the stored list to find out which files lack a current
 * copy. Both runs share `_stop`, through which clearing the local store cancels them, and
 * `_progress`, to which they report. A failed refresh leaves its reason in `_lastError` for
 * `GetRootFolderAsync`.
 */
#include "Ivra.SharePointPlugin/Library/SharePointSourceProviderBase.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::SharePointPlugin {
namespace {

using enum BackgroundUpdateEndStatus;
using RefreshMode = SharePointRefreshMetadataBehavior;
using DownloadMode = SharePointDownloadUncachedItemsBehavior;

constexpr int DefaultRefreshMinutes = 6 * 60;
// Tells a file that the server no longer has from a failed transfer: the first ends a download run
// with `Warn`, the second with `Error`.
constexpr int NotFound = 404;

/// The files below the folder, nearest first.
Task<std::vector<CloudItem>> filesBelowAsync(std::shared_ptr<CloudContainerStore> store, CloudItem folder) {
  // `folders` is both the queue and the record of what was visited. A root with a.txt and a folder
  // B that holds b.txt gives a.txt, then b.txt.
  std::vector<CloudItem> files, folders{folder};
  // Goes by index because the loop appends to `folders`, which may move its elements and would
  // invalidate iterators.
  for (size_t next = 0; next < folders.size(); ++next)
    for (CloudItem& child : co_await store->GetChildrenAsync(folders[next]))
      (child.IsFolder() ? folders : files).push_back(std::move(child));
  co_return files;
}

}  // namespace

// Members are initialised in the order of their declaration, so `_loggerName`, which reads
// `library`, must be declared before `_library`, which moves it away.
SharePointSourceProviderBase::SharePointSourceProviderBase(const QString& className, SharePointLibrary library,
                                                           std::shared_ptr<CloudLocalStore> localStore)
    : IvraCloudItemProviderBase(std::move(localStore)),
      _loggerName(Format("{0}[{1}]", className, library.Id.ToString()).toUtf8()),
      _library(std::move(library)) {
  // An empty container name concerns every library, any other only the one with that address. The
  // handler uses `this`, so the subscription must not outlive the object.
  _clearing = LocalStore()->Clearing.Subscribe([this](const QString& container, const auto& waitFor) {
    if (!container.isEmpty() && container != _library.Id.DocumentLibraryUrl()) return;
    // Runs under way hold a token of the old source and see the stop. The new source lets the next
    // run start unstopped.
    std::exchange(_stop, std::stop_source()).request_stop();
    // Hands over a task for each active run that ends with it, so that the clearing can wait until
    // nothing writes to the store.
    for (auto* run : {&_refresh, &_download})
      if (run->IsRunning()) waitFor(InvokeAsync([end = run->WaitAsync()]() -> Task<> { co_await end; }));
  });
}

// Updates

void SharePointSourceProviderBase::report(std::optional<QString> message, std::optional<double> progress,
                                          QString details) {
  // Without effect until a caller has supplied a progress object.
  if (_progress) _progress->Report(std::move(message), progress, std::move(details));
}

// The step is sent as the details; message and fraction stay unset. During a first synchronisation
// the step's text is set into a longer one.
void SharePointSourceProviderBase::ReportStep(const char* key, bool isFirstSync) {
  const QString step = Res::Get(key);
  report({}, {}, isFirstSync ? Res::Format("SharePoint.FirstSync", step) : step);
}

Task<BackgroundUpdateEndStatus> SharePointSourceProviderBase::UpdateSourceItemsCacheAsync(UIProgress progress,
                                                                                          SourceCacheUpdateMode mode) {
  // Keeps the object alive while the coroutine is suspended, since the caller may drop its last
  // reference meanwhile. The other member coroutines do the same.
  const auto self = SharedFrom(this);
  const auto store = co_await StoreAsync();
  const auto container = co_await store->GetContainerAsync();
  const auto last = container ? container->LastBackgroundMetadataUpdateDate : std::nullopt;
  // `FullUpdate` always renews the list, `Auto` by its age, and `Resume` only if there is no list
  // yet.
  bool isDue = mode == SourceCacheUpdateMode::FullUpdate;
  if (mode == SourceCacheUpdateMode::Auto) {
    // With the default of 360 minutes the limit is 21,600 seconds: a list seven hours old (25,200)
    // is renewed, one of exactly six hours is not. Without a date it is always due.
    const qint64 age = last ? last->secsTo(Clock::Current().Now()) : 0;
    isDue = !last || age > 60 * GetSetting("autoRefreshMetadataIntervalInMinutes", DefaultRefreshMinutes);
    Log().Info(Format("Update (Auto) > {0}, {1}.",
                      last ? Format("{0} minutes since last metadata update", age / 60) : QString("no saved date"),
                      isDue ? "full metadata refresh" : "only download uncached items"));
  }
  co_return co_await ensureLocalStateAsync(isDue ? RefreshMode::Refresh : RefreshMode::Auto, DownloadMode::Explicit,
                                           progress);
}

/// The one place that decides what has to be done.
Task<BackgroundUpdateEndStatus> SharePointSourceProviderBase::ensureLocalStateAsync(RefreshMode refresh,
                                                                                    DownloadMode download,
                                                                                    UIProgress progress) {
  const auto self = SharedFrom(this);
  // A caller without progress, such as `GetFolderItemAsync`, must not silence the one who is
  // watching a run.
  if (progress) _progress = std::move(progress);
  const auto store = co_await StoreAsync();
  const bool needsList = refresh == RefreshMode::Refresh || !co_await store->IsRootItemAvailableAsync();
  // A mere read starts a download only if the setting asks for it and no full update has been
  // recorded.
  const bool mustDownload =
      download == DownloadMode::Explicit || (download == DownloadMode::Auto && GetSetting("initialFullSync", false) &&
                                             !co_await GetLastBackgroundFullUpdateDateAsync());
  if (!mustDownload && !needsList) co_return Success;
  // Even when the list is there, a refresh under way is awaited first, so that the download does
  // not walk a list that is just being replaced.
  const BackgroundUpdateEndStatus status = co_await (needsList ? _refresh.RunAsync() : _refresh.WaitAsync());
  // A failed refresh prevents the download only if the list was needed. Otherwise the stored list
  // still serves.
  if (!mustDownload || (needsList && status == Error)) co_return status;
  // An explicit request always calls for a run. An automatic one does so only the first time, so
  // that reading the root folder does not repeat a failed download again and again.
  co_return co_await (download == DownloadMode::Explicit || _download.HasNeverRun() ? _download.RunAsync()
                                                                                    : _download.WaitAsync());
}

Task<BackgroundUpdateEndStatus> SharePointSourceProviderBase::refreshMetadataAsync() {
  const auto self = SharedFrom(this);
  Log().Info("Refresh all items metadata from remote server");
  const std::stop_token token = _stop.get_token();
  // Set by every refresh: success clears the reason that an earlier failure left.
  _lastError = co_await FailureOf(InvokeAsync([this, token]() -> Task<> {
    const auto store = co_await StoreAsync();
    co_await RefreshMetadataAsync(store, token);
    // The refresh may return normally although a stop was requested. Without this check, the date
    // would be written into a store that is being cleared.
    ThrowIfStopped(token);
    // Read only after the refresh, which may have changed the record. If there is none, `value()`
    // throws and the run counts as failed.
    CloudContainer container = (co_await store->GetContainerAsync()).value();
    container.LastBackgroundMetadataUpdateDate = Clock::Current().Now();
    co_await store->UpdateCloudContainerAsync(container);
  }));
  if (!_lastError) co_return Success;
  // A cancelled run is not logged as an error, but it still ends with `Error` and keeps its
  // exception in `_lastError`.
  if (!IsCancellation(_lastError)) Log().Error("Failed to update cache for all document library items", _lastError);
  report({}, {}, Framework::Is<OfflineException>(_lastError) ? Res::Get("SharePoint.Offline") : MessageOf(_lastError));
  co_return Error;
}

Task<BackgroundUpdateEndStatus> SharePointSourceProviderBase::downloadUncachedItemsContentAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token token = _stop.get_token();
  const auto run = InvokeAsync([this, token]() -> Task<BackgroundUpdateEndStatus> {
    const auto store = co_await StoreAsync();
    const auto container = co_await store->GetContainerAsync();
    if (!container || !co_await store->IsRootItemAvailableAsync()) {
      Log().Warn("No container, initial cloud check required.");
      co_return Warn;
    }
    const BackgroundUpdateEndStatus status = co_await downloadAllAsync(store, token);
    ThrowIfStopped(token);
    // `Warn` passes on to the date below: files that the server does not have must not keep the
    // full update from counting as done.
    if (status == Error) co_return status;
    // Read again because a refresh may have saved a new date during the long download. Writing the
    // older `container` back would undo that.
    CloudContainer updated = (co_await store->GetContainerAsync()).value_or(*container);
    updated.LastBackgroundFullUpdateDate = Clock::Current().Now();
    co_await store->UpdateCloudContainerAsync(updated);
    co_return status;
  });
  // Awaits the run to its end, so `Result` is ready below. This failure does not go into
  // `_lastError`, which belongs to the refresh.
  const std::exception_ptr failure = co_await FailureOf(run);
  if (!failure) co_return run.Result();
  if (!IsCancellation(failure)) Log().Error("Failed to download uncached items", failure);
  co_return Error;
}

Task<BackgroundUpdateEndStatus> SharePointSourceProviderBase::downloadAllAsync(
    std::shared_ptr<CloudContainerStore> store, std::stop_token token) {
  const auto self = SharedFrom(this);
  report({}, {}, Res::Get("SharePoint.CheckingCopies"));
  Log().Info("Checking uncached or obsolete cache files");
  const CloudItem root = (co_await store->GetCloudItemWithChildrenByIdAsync()).value();
  const std::vector<CloudItem> wanted =
      co_await checkAndCleanCacheFilesAsync(store, co_await filesBelowAsync(store, root));
  ThrowIfStopped(token);
  // Comes before the network check, so that a complete copy counts as success offline too.
  if (wanted.empty()) {
    Log().Info("All items cache checked and up to date.");
    co_return Success;
  }
  if (!Resolve<Platform::INetworkStatus>()->IsInternet()) {  // The transfers would wait for it.
    report({}, {}, Res::Get("SharePoint.Offline"));
    co_return Error;
  }

  Log().Info(Format("Downloading {0} content file(s)", wanted.size()));
  const auto group =
      Resolve<IBackgroundSyncService>()->CreateDownloadGroup(_library.Id.DocumentLibraryUrl(), _library.Authentication);
  const auto folder = store->CacheFolder();
  TimeSlice slice;
  for (const CloudItem& item : wanted) {
    group->Add(GetContentDownloadUri(item), folder, ItemContentFileCacheName(item), item.Size);
    co_await slice.GiveWayAsync();
  }
  const Task<> transfers = group->StartAsync(_progress);
  // The wait ends early on a stop, while the transfers go on by themselves. They are cancelled and
  // then awaited, so that none still writes into the cache folder when the run ends; their own
  // outcome no longer matters.
  if (const auto stopped = co_await FailureOf(WaitAsync(transfers, token))) {
    for (const auto& download : group->Downloads()) download->Cancel();
    co_await FailureOf(transfers);
    std::rethrow_exception(stopped);
  }

  // Relies on `Downloads()` keeping the order of the `Add` calls. Each copy gets the date of its
  // version, against which `checkAndCleanCacheFilesAsync` later tests it. This comes before
  // failures are counted, so that a partly failed run keeps what it gained.
  for (size_t i = 0; i < wanted.size(); ++i)
    if (const auto copy = group->Downloads()[i]->Info().DestinationFile)
      co_await DateCopyAsync(copy, DateOfVersion(wanted[i]));

  // Of ten files, two with 404 and one with 500 give `missing` 2 and `failed` 1, hence `Error`.
  // Without the 500 the result is `Warn`.
  qsizetype failed = 0, missing = 0;
  for (const auto& download : group->Downloads())  // After too many failures, the others have not begun.
    if (download->Info().EndStatus == BackgroundTransferEndStatus::Error)
      ++(download->Info().ErrorCode == NotFound ? missing : failed);
  if (failed > 0) {
    report({}, {}, Res::Format("SharePoint.DownloadsFailed", failed));
    Log().Error(Format("{0} file download(s) failed.", failed));
    co_return Error;
  }
  if (missing > 0) {
    report({}, {}, Res::Format("SharePoint.FilesNotFound", missing));
    Log().Warn(Format("All content file(s) cached, {0} not found (404).", missing));
    co_return Warn;
  }
  Log().Info("All content file(s) cached");
  co_return Success;
}

Task<std::vector<CloudItem>> SharePointSourceProviderBase::checkAndCleanCacheFilesAsync(
    std::shared_ptr<CloudContainerStore> store, std::vector<CloudItem> files) {
  const auto self = SharedFrom(this);
  const auto copies = co_await store->CacheFolder()->GetItemsAsync();
  co_await CleanCacheFilesAsync(files, copies);
  // One listing, indexed by name, spares a search of the folder for each file.
  QHash<QString, std::shared_ptr<IIvraFile>> byName;
  for (const auto& copy : copies)
    if (const auto file = copy->AsFile()) byName.insert(file->Name(), file);

  std::vector<CloudItem> wanted;
  TimeSlice slice;
  for (CloudItem& item : files) {
    // Null for a file that has no copy yet.
    const std::shared_ptr<IIvraFile> copy = byName.value(ItemContentFileCacheName(item));
    if (!co_await IsCacheFileUpToDateAsync(copy, DateOfVersion(item), SizeOfCopy(item)))
      wanted.push_back(std::move(item));
    co_await slice.GiveWayAsync();
  }
  co_return wanted;
}

Task<std::optional<QDateTime>> SharePointSourceProviderBase::GetLastBackgroundFullUpdateDateAsync() {
  const auto self = SharedFrom(this);
  const auto container = co_await (co_await StoreAsync())->GetContainerAsync();
  // Empty both without a container and when no download has been completed.
  co_return container ? container->LastBackgroundFullUpdateDate : std::nullopt;
}

// Reading

Task<CloudResult<SharePointSourceProviderBase::Folder>> SharePointSourceProviderBase::GetRootFolderAsync(
    UIProgress progress) {
  const auto self = SharedFrom(this);
  // An error here is not final: if a root is stored, it is served all the same, for instance
  // offline.
  const auto status = co_await ensureLocalStateAsync(RefreshMode::Auto, DownloadMode::Auto, std::move(progress));
  const auto store = co_await StoreAsync();
  if (auto root = co_await store->GetCloudItemWithChildrenByIdAsync())
    co_return CloudResult<Folder>::OkCache(IvraCloudFolder::Create(*std::move(root), self));
  // `_lastError` may be null although the status is `Error`, namely when the download failed and
  // not the refresh. The general message then serves.
  if (status == Error && _lastError) co_return CloudResult<Folder>::Ko(_lastError);
  co_return CloudResult<Folder>::Ko("Failed to retreive drive root folder");
}

Task<CloudResult<CloudItem>> SharePointSourceProviderBase::GetFolderItemAsync(QString, QString itemId,
                                                                              CloudFolderCacheStrategy,
                                                                              CloudChildrenFetchStrategy, FilePath) {
  const auto self = SharedFrom(this);
  // Makes sure of the list only and never fetches contents. The status is ignored, because the
  // lookup below shows whether the folder is known.
  co_await ensureLocalStateAsync(RefreshMode::Auto, DownloadMode::Ignore, {});
  const auto store = co_await StoreAsync();
  std::optional<CloudItem> folder = co_await store->GetCloudItemWithChildrenByIdAsync(itemId);
  if (!folder) co_return CloudResult<CloudItem>::Ko("Failed to retreive " + itemId);
  if (folder->Children && GetSetting("hideUncachedItems", false)) {
    std::vector<CloudItem> shown;
    // Folders stay even if nothing in them is cached. For files the existence of a copy is enough,
    // even an outdated one.
    for (CloudItem& child : *folder->Children)
      if (child.IsFolder() || co_await store->CacheFolder()->FileExistsAsync(ItemContentFileCacheName(child)))
        shown.push_back(std::move(child));
    folder->Children = std::move(shown);
  }
  co_return CloudResult<CloudItem>::OkCache(std::move(folder));
}

Task<CloudResult<std::shared_ptr<IIvraFile>>> SharePointSourceProviderBase::DownloadContentFromCloudAsync(
    std::shared_ptr<IvraCloudFile> file, std::shared_ptr<CloudContainerStoreFolder> cacheFolder, QString cacheFileName,
    std::shared_ptr<IIvraFile> cacheFile) {
  using Result = CloudResult<std::shared_ptr<IIvraFile>>;
  const auto self = SharedFrom(this);
  // An existing copy goes along with each failure, so that the caller still has the older content
  // to fall back on.
  const auto old = cacheFile ? std::optional(cacheFile) : std::nullopt;
  if (!Resolve<Platform::INetworkStatus>()->IsInternet())
    co_return Result::Ko(std::make_exception_ptr(OfflineException()), old);
  const CloudItem& record = file->Record();
  const auto transfer = Resolve<IBackgroundSyncService>()
                            ->GetOrCreateDownload(GetContentDownloadUri(record), cacheFolder, cacheFileName,
                                                  record.Size, _library.Authentication)
                            .Transfer;
  // Does not throw when the transfer fails, so the outcome has to be read from `Info` afterwards.
  co_await transfer->StartOrResumeAsync();
  const BackgroundTransferInfo& end = transfer->Info();
  if (end.EndStatus != BackgroundTransferEndStatus::Success) co_return Result::Ko(end.ErrorMessage, old);
  co_return Result::Ok(end.DestinationFile);
}

Task<> SharePointSourceProviderBase::SaveMetadataAsync(CloudItem item) {
  const auto self = SharedFrom(this);
  co_await (co_await StoreAsync())->SaveMetadataAsync(item);
}

QString SharePointSourceProviderBase::GetContentFileCacheNameWithoutExtension(const QString& id) const {
  static const QRegularExpression plain("^[0-9A-Za-z-]{16,64}$");  // Neither a way out of the folder nor "meta".
  // "0123456789ABCDEF" has 16 allowed characters and is used as it is; with an underscore in it,
  // the base class makes the name. Changing the pattern changes file names, and copies under the
  // old names would no longer be found.
  return plain.match(id).hasMatch() ? id : IvraCloudItemProviderBase::GetContentFileCacheNameWithoutExtension(id);
}

}  // namespace Ivra::SharePointPlugin
