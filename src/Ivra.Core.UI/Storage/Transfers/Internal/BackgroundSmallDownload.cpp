#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundSmallDownload.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"

namespace Ivra::Core::UI {
namespace {

using Platform::TransferOutcome;

constexpr Logger logger{"BackgroundSmallDownload"};

}  // namespace

BackgroundSmallDownload::BackgroundSmallDownload(std::shared_ptr<TransferContext> context, QUrl uri,
                                                 std::shared_ptr<IIvraFolder> folder, QString fileName)
    : BackgroundTransfer(std::move(context), {.Uri = std::move(uri)}),
      _folder(std::move(folder)),
      _fileName(std::move(fileName)) {}

Task<std::optional<BackgroundTransfer::Failure>> BackgroundSmallDownload::runAsync() {
  try {
    if (co_await retryAsync()) co_return std::nullopt;
  } catch (const OperationCanceledException&) {
    throwIfAbandoned();
    co_return Failure{.Message = "OperationCanceled"};
  }
  if (_lastStatus < 300) co_return Failure{.Message = "Exception"};
  co_return Failure{_lastStatus, Framework::HttpStatusName(_lastStatus)};
}

Task<bool> BackgroundSmallDownload::retryAsync() {
  const SyncLimits limits = _context->Limits();
  const Framework::RetryPolicy policy{limits.BetweenSmallRetries, limits.NbMaxRetryOnStatusCodeError};
  for (int retries = 0;;) {
    co_await ensureInternetConnectionAsync();
    const TransferOutcome outcome = co_await attemptAsync();
    if (outcome.Succeeded()) co_return true;
    if (outcome.HttpStatus) _lastStatus = outcome.HttpStatus;

    if (outcome.IsRefusal()) {
      const Framework::HttpFailure failure{outcome.HttpStatus, outcome.RetryAfter};
      if (!co_await Framework::HandleErrorAsync(failure, ++retries, policy, logger, token())) co_return false;
      continue;
    }
    if (_context->Network->IsInternet()) co_await waitAsync(policy.DefaultDelay);
    if (!_context->Network->IsInternet()) continue;  // That is no fault of this download, and does not count.
    const int code = outcome.Error;
    if (++retries > policy.MaxRetries) {
      logger.Warn(Format("ERROR due to Exception ({0}), too much retry(max:{1}), abort.\n {2}", code, policy.MaxRetries,
                         outcome.Message));
      co_return false;
    }
    logger.Warn(Format("ERROR due to Exception ({0}). Retry ({1}) after {2} seconds.\n {3}", code, retries,
                       policy.DefaultDelay.count(), outcome.Message));
  }
}

Task<TransferOutcome> BackgroundSmallDownload::attemptAsync() {
  try {
    const auto file = co_await _folder->CreateFileAsync(_fileName + ".tmp", CreationCollisionOption::ReplaceExisting);
    const Task<TransferOutcome> fetch = fetchAsync(file);
    co_await FailureOf(fetch);
    if (!_info.DestinationFile) {
      logger.Info("Download failed. Deleting " + file->Name());
      co_await file->DeleteAsync();
    }
    co_return co_await fetch;
  } catch (const std::runtime_error& failure) {
    co_return {.Error = QNetworkReply::UnknownContentError, .Message = failure.what()};
  }
}

Task<TransferOutcome> BackgroundSmallDownload::fetchAsync(std::shared_ptr<IIvraFile> file) {
  const auto outcome = co_await exchangeAsync({.Url = _info.Uri, .File = DiskPathOf(*file)}, /*forceRefresh=*/false);
  if (outcome.Succeeded()) {
    co_await file->RenameAsync(_fileName, NameCollisionOption::ReplaceExisting);
    _info.DestinationFile = file;
  }
  co_return outcome;
}

}  // namespace Ivra::Core::UI
