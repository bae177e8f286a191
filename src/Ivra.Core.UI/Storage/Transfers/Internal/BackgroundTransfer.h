#pragma once
#include "Ivra.Core.UI/Storage/Transfers/SyncLimits.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Platform/Transfers/HttpTransfer.h"
#include "Ivra.Platform/Transfers/TransferJournal.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::Core::UI {

/// What all transfers of the service share.
struct TransferContext {
  std::function<SyncLimits()> Limits;
  std::shared_ptr<Framework::HttpClientService> Http;
  std::shared_ptr<Platform::INetworkStatus> Network;
  std::shared_ptr<Platform::IDesktopNotifications> Notifications;
  Platform::TransferJournal Downloads{"IvraDownloadDefaultGroup"};
  Platform::TransferJournal Uploads{Platform::TransferJournal::UploadGroup};
  AsyncLock WaitingForInternet{};
};

/// A transfer's life from its start to its end. The kinds differ in how they try, and try again.
class BackgroundTransfer : public IBackgroundTransfer, public std::enable_shared_from_this<BackgroundTransfer> {
 public:
  const BackgroundTransferInfo& Info() const final { return _info; }
  Task<> StartOrResumeAsync(Progress progress = {}) final;
  void Cancel() override;

  void SetTotalBytes(qint64 size) { _info.TotalBytes = size; }
  void SetAuthenticator(Authenticator authenticator) { _authenticator = std::move(authenticator); }
  /// It comes from an earlier run, in which it had one.
  virtual bool LacksAuthenticator() const { return false; }

  /// The program ends: it stops, tidies nothing, and those who wait for it are cancelled.
  void Abandon();

  std::function<void()> OnEnded;

 protected:
  struct Failure {
    int Code = -1;
    QString Message;
  };

  BackgroundTransfer(std::shared_ptr<TransferContext> context, BackgroundTransferInfo info)
      : _context(std::move(context)), _info(std::move(info)) {}

  /// Gives nothing on success. It throws only when it is abandoned.
  virtual Task<std::optional<Failure>> runAsync() = 0;
  virtual void onBegan(const QByteArray& /*validator*/) {}

  // These end as cancelled when the transfer is cancelled or abandoned.
  Task<> ensureInternetConnectionAsync();
  /// One attempt, with the authenticator's headers.
  Task<Platform::TransferOutcome> exchangeAsync(Platform::TransferRequest request, bool forceRefresh);
  Task<> waitAsync(std::chrono::seconds time) const;

  void throwIfAbandoned() const;
  std::stop_token token() const { return _stop.get_token(); }
  bool hasAuthenticator() const { return _authenticator != nullptr; }
  /// For the log: "Large download …/the/end/of/its/address".
  QString describe() const;

  const std::shared_ptr<TransferContext> _context;
  BackgroundTransferInfo _info;

 private:
  Task<> runToEndAsync();
  void onProgress(qint64 bytes, qint64 total);
  void report() const;

  Authenticator _authenticator;
  Progress _progress;
  std::optional<Task<>> _run;
  std::stop_source _stop;
  bool _isAbandoned = false;
};

/// Fails for a file that is not on a disk.
FilePath DiskPathOf(const IIvraFile& file);

}  // namespace Ivra::Core::UI
