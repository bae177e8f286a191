#include "Ivra.Core.UI/Storage/Transfers/Internal/LargeTransfers.h"

#include "Ivra.Core.UI/Storage/Transfers/Internal/WebErrorStatus.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

using Platform::JournalEntry, Platform::TransferOutcome;
using Kind = Platform::TransferRequest::Kind;

constexpr auto PartialExtension = ".dl";

/// A web page in place of the file, such as a network's sign-in page.
bool IsStrayPage(const TransferOutcome& outcome, const QUrl& requested, const QString& fileName) {
  return outcome.ActualUrl != requested && outcome.ContentType.toLower().contains("html") &&
         !ExtensionOf(fileName).contains("htm", Qt::CaseInsensitive);
}

}  // namespace

LargeTransfer::LargeTransfer(std::shared_ptr<TransferContext> context, BackgroundTransferType type, JournalEntry entry)
    : BackgroundTransfer(std::move(context),
                         {.Uri = entry.Url, .Type = type, .SizeType = BackgroundTransferSizeType::Large}),
      _entry(std::move(entry)),
      _logger(isDownload() ? "BackgroundLargeDownload" : "BackgroundLargeUpload") {}

Task<std::optional<BackgroundTransfer::Failure>> LargeTransfer::runAsync() {
  std::optional<Failure> failure;
  try {
    failure = co_await retryAsync();
  } catch (const OperationCanceledException&) {
    throwIfAbandoned();
    failure = {WebErrorStatus::OperationCanceled, WebErrorStatus::NameOf(WebErrorStatus::OperationCanceled)};
  } catch (const std::exception& why) {
    if (_retries == 0)
      _logger.Warn("Failed to start dowload " + describe(), std::current_exception());
    else
      _logger.Error("Failed to retry", std::current_exception());
    failure = {_lastError, why.what()};
  }
  journal().Remove(_entry.Url);
  co_await cleanupAsync(!failure);
  co_return failure;
}

Task<std::optional<BackgroundTransfer::Failure>> LargeTransfer::retryAsync() {
  const int limit = _context->Limits().NbMaxRetryOnStatusCodeError;
  for (;;) {
    const TransferOutcome outcome = co_await attemptAsync();
    const std::optional<int> error = co_await concludeAttemptAsync(outcome);
    if (!error) co_return std::nullopt;
    _lastError = *error;

    const QString name = WebErrorStatus::NameOf(*error);
    if (!WebErrorStatus::IsWorthRetrying(*error)) {
      _logger.Warn(Format("ERROR HTTP {0}, no retry, abord. {1}", name, outcome.Message));
    } else if (++_retries > limit) {
      _logger.Warn(Format("ERROR HTTP {0}, too much retry (max:{1}), abort.\n {2}", name, limit, outcome.Message));
    } else if (*error == WebErrorStatus::Forbidden && !(isDownload() && hasAuthenticator())) {
      _logger.Info("Forbidden (403), can't retry out of a download group.");
    } else {
      const std::chrono::seconds delay = *error == WebErrorStatus::UnexpectedRedirection ? 120s : 2s;
      _logger.Warn(Format("ERROR HTTP {0}, retry ({1}) after {2} seconds.\n {3}", name, _retries, delay.count(),
                          outcome.Message));
      co_await waitAsync(delay);
      continue;
    }
    co_return Failure{*error, name};
  }
}

// Losing the network only pauses an attempt.
Task<TransferOutcome> LargeTransfer::attemptAsync() {
  const Kind kind = co_await prepareAsync();
  _entry.NeedsAuthentication = hasAuthenticator();
  journal().Put(_entry);
  for (;;) {
    co_await ensureInternetConnectionAsync();
    const TransferOutcome outcome = co_await exchangeAsync({.What = kind,
                                                            .Url = _entry.Url,
                                                            .File = _entry.File,
                                                            .Headers = _entry.Headers,
                                                            .Validator = _entry.Validator},
                                                           /*forceRefresh=*/_lastError == WebErrorStatus::Forbidden);
    if (outcome.Succeeded() || outcome.IsRefusal() || _context->Network->IsInternet()) co_return outcome;
  }
}

void LargeTransfer::onBegan(const QByteArray& validator) {
  if (std::exchange(_entry.Validator, validator) != validator) journal().Put(_entry);
}

BackgroundLargeDownload::BackgroundLargeDownload(std::shared_ptr<TransferContext> context, const QUrl& uri,
                                                 std::shared_ptr<IIvraFolder> folder, QString fileName)
    : LargeTransfer(std::move(context), BackgroundTransferType::Download, {.Url = uri}),
      _folder(std::move(folder)),
      _fileName(std::move(fileName)) {}

BackgroundLargeDownload::BackgroundLargeDownload(std::shared_ptr<TransferContext> context,
                                                 const JournalEntry& unfinished)
    : LargeTransfer(std::move(context), BackgroundTransferType::Download, unfinished),
      _folder(FolderAt(unfinished.File.Parent())),
      _fileName(unfinished.File.Stem()),
      _partial(FileAt(unfinished.File)) {}

/// A caller may ask for the address before the service has read what the last run left.
Task<> BackgroundLargeDownload::goOnFromJournalAsync() {
  const auto begun = co_await _folder->TryGetFileAsync(_fileName + PartialExtension);
  if (!begun) co_return;
  for (const JournalEntry& known : co_await RunInBackground([journal = journal()] { return journal.Read(); })) {
    if (known.Url != _entry.Url || known.File != begun->DiskPath()) continue;
    _entry = known;
    _partial = begun;
  }
}

Task<Kind> BackgroundLargeDownload::prepareAsync() {
  if (!_partial && _entry.File.IsEmpty()) co_await goOnFromJournalAsync();
  if (!_partial) {
    _partial =
        co_await _folder->CreateFileAsync(_fileName + PartialExtension, CreationCollisionOption::ReplaceExisting);
    _entry.File = DiskPathOf(*_partial);
    _entry.Validator.clear();
  }
  co_return Kind::ResumableDownload;
}

Task<std::optional<int>> BackgroundLargeDownload::concludeAttemptAsync(TransferOutcome outcome) {
  if (!outcome.Succeeded() || IsStrayPage(outcome, _entry.Url, _fileName)) {
    co_await cleanupAsync(/*succeeded=*/false);
    co_return outcome.Succeeded() ? WebErrorStatus::UnexpectedRedirection : WebErrorStatus::Of(outcome);
  }
  if (const auto failure = co_await FailureOf(_partial->RenameAsync(_fileName, NameCollisionOption::ReplaceExisting))) {
    _logger.Warn("Error while handling end of download", failure);
    co_return WebErrorStatus::Unknown;
  }
  _info.DestinationFile = std::exchange(_partial, nullptr);
  co_return std::nullopt;
}

Task<> BackgroundLargeDownload::cleanupAsync(bool /*succeeded*/) {
  if (const auto partial = std::exchange(_partial, nullptr))
    if (const auto failure = co_await FailureOf(partial->DeleteAsync()))
      _logger.Warn("Failed to delete temp dl file", failure);
}

BackgroundLargeUpload::BackgroundLargeUpload(std::shared_ptr<TransferContext> context, const JournalEntry& entry,
                                             std::shared_ptr<IIvraFile> source)
    : LargeTransfer(std::move(context), BackgroundTransferType::Upload, entry),
      _source(source ? std::move(source) : FileAt(entry.File)) {}

void BackgroundLargeUpload::Cancel() {
  LargeTransfer::Cancel();
  _logger.Info("BackgroundLargeUpload cancelled");
}

Task<Kind> BackgroundLargeUpload::prepareAsync() {
  _entry.File = (co_await _source->AsStorageFileAsync()).Path;
  co_return Kind::Upload;
}

Task<std::optional<int>> BackgroundLargeUpload::concludeAttemptAsync(TransferOutcome outcome) {
  co_return outcome.Succeeded() ? std::nullopt : std::optional(WebErrorStatus::Of(outcome));
}

Task<> BackgroundLargeUpload::cleanupAsync(bool succeeded) {
  const Platform::DesktopNotification& notification = succeeded ? _entry.OnSuccess : _entry.OnFailure;
  if (!notification.IsEmpty() && (succeeded || !token().stop_requested())) _context->Notifications->Show(notification);

  if (!_entry.File.IsInside(ApplicationData::TemporaryFolder())) co_return;  // Anything else is the user's.
  if (const auto failure = co_await FailureOf(FileAt(_entry.File)->DeleteAsync()))
    _logger.Warn("Failed to delete upload source file temp dl file " + _entry.File.Name(), failure);
}

}  // namespace Ivra::Core::UI
