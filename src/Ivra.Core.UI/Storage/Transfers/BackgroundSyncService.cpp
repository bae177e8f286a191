#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"

#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundDownloadGroup.h"
#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundSmallDownload.h"
#include "Ivra.Core.UI/Storage/Transfers/Internal/LargeTransfers.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"BackgroundSyncService"};

}  // namespace

BackgroundSyncService::BackgroundSyncService(std::function<SyncLimits()> limits,
                                             std::shared_ptr<Framework::HttpClientService> http,
                                             std::shared_ptr<Platform::INetworkStatus> network,
                                             std::shared_ptr<Platform::IDesktopNotifications> notifications)
    : _context(std::make_shared<TransferContext>(std::move(limits), std::move(http), std::move(network),
                                                 std::move(notifications))) {}

BackgroundSyncService::~BackgroundSyncService() {
  for (const Registry& registry : {_downloads, _uploads})
    for (const auto& transfer : registry) transfer->Abandon();
}

IBackgroundSyncService::Found BackgroundSyncService::GetOrCreateDownload(const QUrl& uri,
                                                                         std::shared_ptr<IIvraFolder> destinationFolder,
                                                                         const QString& fileName, qint64 size,
                                                                         Authenticator authenticator) {
  return getOrCreate(_downloads, uri, size, std::move(authenticator), [&]() -> std::shared_ptr<BackgroundTransfer> {
    if (size <= _context->Limits().MaxSmallFileSize)
      return std::make_shared<BackgroundSmallDownload>(_context, uri, destinationFolder, fileName);
    return std::make_shared<BackgroundLargeDownload>(_context, uri, destinationFolder, fileName);
  });
}

IBackgroundSyncService::Found BackgroundSyncService::GetOrCreateUpload(
    const QUrl& destinationUri, std::shared_ptr<IIvraFile> sourceFile, qint64 totalBytes, Authenticator authenticator,
    Platform::DesktopNotification onSuccess, Platform::DesktopNotification onFailure, Sdk::HttpHeaders headers) {
  return getOrCreate(_uploads, destinationUri, totalBytes, std::move(authenticator), [&] {
    const Platform::JournalEntry entry{
        .Url = destinationUri, .OnSuccess = onSuccess, .OnFailure = onFailure, .Headers = headers};
    return std::make_shared<BackgroundLargeUpload>(_context, entry, sourceFile);
  });
}

std::shared_ptr<IBackgroundDownloadGroup> BackgroundSyncService::CreateDownloadGroup(const QString& name,
                                                                                     Authenticator authenticator) {
  return std::make_shared<BackgroundDownloadGroup>(shared_from_this(), _context->Limits(), name,
                                                   std::move(authenticator));
}

std::vector<FilePath> BackgroundSyncService::FilesBeingUploaded() {
  std::vector<FilePath> files;
  for (const auto& entry : Platform::TransferJournal(Platform::TransferJournal::UploadGroup).Read())
    files.push_back(entry.File);
  return files;
}

Task<> BackgroundSyncService::discoverActiveTransferAsync() {
  const auto self = shared_from_this();
  const auto [downloads, uploads] = co_await RunInBackground(
      [down = _context->Downloads, up = _context->Uploads] { return std::pair(down.Read(), up.Read()); });

  // What a caller has asked for in the meantime is that caller's.
  const auto resume = [](Registry& registry, const std::shared_ptr<LargeTransfer>& transfer) {
    if (registry.contains(transfer->Info().Uri)) return;
    add(registry, transfer);
    if (!transfer->LacksAuthenticator()) Safe::Forget(transfer->StartOrResumeAsync());
  };
  logger.Info(Format("{0} active background download(s) discovered", downloads.size()));
  for (const auto& entry : downloads) resume(_downloads, std::make_shared<BackgroundLargeDownload>(_context, entry));
  logger.Info(Format("{0} active background upload(s) discovered", uploads.size()));
  for (const auto& entry : uploads) resume(_uploads, std::make_shared<BackgroundLargeUpload>(_context, entry));
}

void BackgroundSyncService::add(Registry& registry, std::shared_ptr<BackgroundTransfer> transfer) {
  const QUrl uri = transfer->Info().Uri;
  transfer->OnEnded = [&registry, uri] { registry.remove(uri); };
  registry.insert(uri, std::move(transfer));
}

IBackgroundSyncService::Found BackgroundSyncService::getOrCreate(
    Registry& registry, const QUrl& uri, qint64 size, Authenticator authenticator,
    const std::function<std::shared_ptr<BackgroundTransfer>()>& create) {
  if (uri.isEmpty()) throw ArgumentException("A transfer needs an address.");
  const bool isNew = !registry.contains(uri);
  if (isNew) add(registry, create());
  const auto transfer = registry.value(uri);
  transfer->SetTotalBytes(size);
  if (isNew || transfer->LacksAuthenticator()) transfer->SetAuthenticator(std::move(authenticator));
  return {transfer, isNew};
}

}  // namespace Ivra::Core::UI
