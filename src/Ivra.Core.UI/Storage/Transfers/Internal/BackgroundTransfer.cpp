#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundTransfer.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core::UI {
namespace {

using Platform::HttpTransfer, Platform::TransferOutcome;

constexpr Logger logger{"BackgroundSyncService"};

/// After this long without a byte, a connection counts as dead.
constexpr auto StallLimit = 5min;

}  // namespace

Task<> BackgroundTransfer::StartOrResumeAsync(Progress progress) {
  if (progress) _progress = std::move(progress);
  if (!_run) _run = runToEndAsync();
  return *_run;
}

void BackgroundTransfer::Cancel() {
  _stop.request_stop();
  Safe::Forget(StartOrResumeAsync());  // One that never began has to end too.
}

void BackgroundTransfer::Abandon() {
  _isAbandoned = true;
  OnEnded = nullptr;
  _stop.request_stop();
}

Task<> BackgroundTransfer::runToEndAsync() {
  const auto self = shared_from_this();
  co_await Yield();  // Nobody hears of it before the task is stored.
  throwIfAbandoned();
  if (const std::optional<Failure> failure = co_await runAsync()) {
    _info.EndStatus = BackgroundTransferEndStatus::Error;
    _info.ErrorCode = failure->Code;
    _info.ErrorMessage = failure->Message;
  } else {
    _info.EndStatus = BackgroundTransferEndStatus::Success;
  }
  _info.Status = BackgroundTransferStatus::Ended;
  _info.Bytes = _info.TotalBytes;
  if (OnEnded) OnEnded();
  report();
  _progress = nullptr;
}

// One transfer at a time watches the network; the others find it back when their turn comes.
Task<> BackgroundTransfer::ensureInternetConnectionAsync() {
  ThrowIfStopped(token());
  if (_context->Network->IsInternet()) co_return;
  const auto hold = co_await _context->WaitingForInternet.LockAsync(token());
  if (_context->Network->IsInternet()) co_return;

  const std::chrono::seconds interval = std::max(_context->Limits().BetweenSmallRetries, 1s);
  logger.Warn(
      Format("Internet does not seems to be available, downloads are paused. Check every {0} sec.", interval.count()));
  Timer reminder;
  reminder.StartRepeating(1h, [] { logger.Warn("Still waiting for internet availability..."); });
  while (!_context->Network->IsInternet()) co_await waitAsync(interval);
  logger.Info("Internet is back !");
}

Task<TransferOutcome> BackgroundTransfer::exchangeAsync(Platform::TransferRequest request, bool forceRefresh) {
  if (_authenticator)
    request.Headers.insert(co_await WaitAsync(_authenticator->ApplyAsync(_info.Uri, forceRefresh), token()));

  const TaskSource<TransferOutcome> outcome;
  Timer stall;
  const auto watch = [&] {
    stall.Start(StallLimit, [&] { outcome.SetResult({.Error = QNetworkReply::TimeoutError, .Message = "Timeout"}); });
  };
  watch();
  const HttpTransfer transfer(_context->Http->Client(), std::move(request));
  QObject::connect(&transfer, &HttpTransfer::Began, [this](const QByteArray& validator) { onBegan(validator); });
  QObject::connect(&transfer, &HttpTransfer::Progressed, [&](qint64 bytes, qint64 total) {
    watch();
    onProgress(bytes, total);
  });
  QObject::connect(&transfer, &HttpTransfer::Finished, [&](const TransferOutcome& how) { outcome.SetResult(how); });
  co_return co_await WaitAsync(outcome.GetTask(), token());
}

Task<> BackgroundTransfer::waitAsync(std::chrono::seconds time) const { return Delay(time, token()); }

void BackgroundTransfer::throwIfAbandoned() const {
  if (_isAbandoned) throw OperationCanceledException();
}

void BackgroundTransfer::onProgress(qint64 bytes, qint64 total) {
  if (_info.SizeType == BackgroundTransferSizeType::Small) return;
  _info.Status = BackgroundTransferStatus::InProgress;
  _info.Bytes = bytes;
  if (_info.Type == BackgroundTransferType::Upload) _info.TotalBytes = total;
  report();
}

void BackgroundTransfer::report() const {
  if (_progress) Safe::Run([&, progress = _progress] { progress(_info); });
}

QString BackgroundTransfer::describe() const {
  constexpr qsizetype longest = 100;
  const QString address = _info.Uri.toString(QUrl::RemoveQuery | QUrl::RemoveUserInfo);  // Either may be a secret.
  return Format("{0} {1} {2}", _info.SizeType == BackgroundTransferSizeType::Small ? "Small" : "Large",
                _info.Type == BackgroundTransferType::Download ? "download" : "upload",
                address.size() > longest ? "…" + address.right(longest) : address);
}

FilePath DiskPathOf(const IIvraFile& file) {
  if (const std::optional<FilePath> path = file.DiskPath()) return *path;
  throw NotSupportedException(Format("\"{0}\" is not on a disk.", file.Name()));
}

}  // namespace Ivra::Core::UI
