#pragma once
#include "Ivra.Core.UI/Storage/Transfers/SyncLimits.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::Core::UI {

class BackgroundDownloadGroup final : public IBackgroundDownloadGroup,
                                      public std::enable_shared_from_this<BackgroundDownloadGroup> {
 public:
  using Transfers = std::vector<std::shared_ptr<IBackgroundTransfer>>;

  BackgroundDownloadGroup(std::weak_ptr<IBackgroundSyncService> service, SyncLimits limits, const QString& name,
                          Authenticator authenticator);

  void Add(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder, const QString& fileName,
           qint64 size) override;
  Task<> StartAsync(UIProgress progress) override;
  const Transfers& Downloads() const override { return _downloads; }

 private:
  std::shared_ptr<IBackgroundSyncService> service() const;
  Logger logger() const { return Logger(_loggerName.constData()); }
  Task<> processAsync(Transfers downloads, int maximum);
  Task<> workAsync(const Transfers& downloads, size_t& next);
  void report(const BackgroundTransferInfo& transfer);

  std::weak_ptr<IBackgroundSyncService> _service;
  SyncLimits _limits;
  QByteArray _loggerName;
  Authenticator _authenticator;
  Transfers _downloads;

  UIProgress _progress;
  qint64 _total = 0;
  std::optional<Milliseconds> _lastReport;
  int _errors = 0;
  std::stop_source _stop;
};

}  // namespace Ivra::Core::UI
