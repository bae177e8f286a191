#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundDownloadGroup.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core::UI {

BackgroundDownloadGroup::BackgroundDownloadGroup(std::weak_ptr<IBackgroundSyncService> service, SyncLimits limits,
                                                 const QString& name, Authenticator authenticator)
    : _service(std::move(service)),
      _limits(limits),
      _loggerName(Format("BackgroundDownloadGroup[{0}]", name).toUtf8()),
      _authenticator(std::move(authenticator)) {}

void BackgroundDownloadGroup::Add(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder,
                                  const QString& fileName, qint64 size) {
  _downloads.push_back(
      service()->GetOrCreateDownload(uri, std::move(destinationFolder), fileName, size, _authenticator).Transfer);
}

Task<> BackgroundDownloadGroup::StartAsync(UIProgress progress) {
  const auto self = shared_from_this();
  _progress = std::move(progress);
  Transfers small, large;
  for (const auto& download : _downloads) {
    (download->Info().SizeType == BackgroundTransferSizeType::Small ? small : large).push_back(download);
    _total += download->Info().TotalBytes;
  }
  logger().Info(Format("Downloading {0} small files & {1} large files.", small.size(), large.size()));
  if (!large.empty()) co_await service()->EnsureAllResumedAsync();
  co_await WhenAll({processAsync(small, _limits.MaxParallelSmall), processAsync(large, _limits.MaxParallelLarge)});
}

std::shared_ptr<IBackgroundSyncService> BackgroundDownloadGroup::service() const {
  if (const auto service = _service.lock()) return service;
  throw OperationCanceledException();  // The program is ending.
}

Task<> BackgroundDownloadGroup::processAsync(Transfers downloads, int maximum) {
  if (maximum == 0 || maximum < -1) {
    logger().Warn(Format("An exception occured while processing downloads. {0} at a time is no limit.", maximum));
    co_return;
  }
  size_t next = 0;
  std::vector<Task<>> workers;
  while (next < downloads.size() && std::ssize(workers) != maximum && !_stop.stop_requested())
    workers.push_back(workAsync(downloads, next));
  co_await WhenAll(std::move(workers));
}

// Its caller keeps the list and the place in it until all workers have ended.
Task<> BackgroundDownloadGroup::workAsync(const Transfers& downloads, size_t& next) {
  const auto sink = [weak = weak_from_this()](const BackgroundTransferInfo& transfer) {
    if (const auto self = weak.lock()) self->report(transfer);
  };
  while (next < downloads.size() && !_stop.stop_requested())
    co_await FailureOf(WaitAsync(downloads[next++]->StartOrResumeAsync(sink), _stop.get_token()));
}

void BackgroundDownloadGroup::report(const BackgroundTransferInfo& transfer) {
  constexpr int notFound = 404;
  const bool hasFailed = transfer.EndStatus == BackgroundTransferEndStatus::Error && transfer.ErrorCode != notFound;
  if (hasFailed && ++_errors >= _limits.NbMaxErrors) _stop.request_stop();

  const Milliseconds now = Clock::Current().Elapsed();
  const bool isTooSoon = _lastReport && now - *_lastReport < 500ms;
  if (!_progress || (isTooSoon && transfer.Status == BackgroundTransferStatus::InProgress)) return;
  _lastReport = now;

  qint64 done = 0;
  for (const auto& download : _downloads) done += download->Info().Bytes;
  _progress->Report(Res::FormatWithCount(std::ssize(_downloads), "Transfers.Downloading", "Transfers.DownloadingOne"),
                    _total > 0 ? std::optional(static_cast<double>(done) / static_cast<double>(_total)) : std::nullopt,
                    Res::Format("Transfers.Remaining", Framework::GetBytesReadable(_total - done)));
}

}  // namespace Ivra::Core::UI
