#pragma once
#include <QHash>

#include "Ivra.Core.UI/Storage/Transfers/SyncLimits.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::Core::UI {

class BackgroundTransfer;
struct TransferContext;

/// When it is destroyed, transfers stop where they are; the large ones go on at the next start.
class BackgroundSyncService final : public IBackgroundSyncService,
                                    public std::enable_shared_from_this<BackgroundSyncService> {
 public:
  BackgroundSyncService(std::function<SyncLimits()> limits, std::shared_ptr<Framework::HttpClientService> http,
                        std::shared_ptr<Platform::INetworkStatus> network,
                        std::shared_ptr<Platform::IDesktopNotifications> notifications);
  ~BackgroundSyncService() override;

  Task<> EnsureAllResumedAsync() override { return _discovery.EnsureInitializedAsync(); }
  Found GetOrCreateDownload(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder, const QString& fileName,
                            qint64 size, Authenticator authenticator) override;
  Found GetOrCreateUpload(const QUrl& destinationUri, std::shared_ptr<IIvraFile> sourceFile, qint64 totalBytes,
                          Authenticator authenticator, Platform::DesktopNotification onSuccess = {},
                          Platform::DesktopNotification onFailure = {}, Sdk::HttpHeaders headers = {}) override;
  std::shared_ptr<IBackgroundDownloadGroup> CreateDownloadGroup(const QString& name,
                                                                Authenticator authenticator) override;

  /// By this run, or by an earlier one that has not finished. It waits for the disk.
  static std::vector<FilePath> FilesBeingUploaded();

 private:
  using Registry = QHash<QUrl, std::shared_ptr<BackgroundTransfer>>;

  Task<> discoverActiveTransferAsync();
  static void add(Registry& registry, std::shared_ptr<BackgroundTransfer> transfer);
  static Found getOrCreate(Registry& registry, const QUrl& uri, qint64 size, Authenticator authenticator,
                           const std::function<std::shared_ptr<BackgroundTransfer>()>& create);

  std::shared_ptr<TransferContext> _context;
  Registry _downloads;
  Registry _uploads;
  AsyncInitializer _discovery{[this] { return discoverActiveTransferAsync(); }};
};

}  // namespace Ivra::Core::UI
