#pragma once
#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundTransfer.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core::UI {

/// A transfer that stands in a journal from its first attempt to its end, so that the next start finds it.
class LargeTransfer : public BackgroundTransfer {
 public:
  bool LacksAuthenticator() const final { return _entry.NeedsAuthentication && !hasAuthenticator(); }

 protected:
  LargeTransfer(std::shared_ptr<TransferContext> context, BackgroundTransferType type, Platform::JournalEntry entry);

  /// Sets the entry's file, and tells what to do with it.
  virtual Task<Platform::TransferRequest::Kind> prepareAsync() = 0;
  /// Takes what an attempt brought. Gives the `WebErrorStatus` if it is of no use.
  virtual Task<std::optional<int>> concludeAttemptAsync(Platform::TransferOutcome outcome) = 0;
  virtual Task<> cleanupAsync(bool succeeded) = 0;
  void onBegan(const QByteArray& validator) final;
  const Platform::TransferJournal& journal() const { return isDownload() ? _context->Downloads : _context->Uploads; }

  Platform::JournalEntry _entry;
  const Logger _logger;

 private:
  Task<std::optional<Failure>> runAsync() final;
  Task<std::optional<Failure>> retryAsync();
  Task<Platform::TransferOutcome> attemptAsync();
  bool isDownload() const { return _info.Type == BackgroundTransferType::Download; }

  int _retries = 0;
  int _lastError = -1;
};

/// Fetches into "name.dl", which takes the name when it is whole. It goes on from what an earlier run left there.
class BackgroundLargeDownload final : public LargeTransfer {
 public:
  BackgroundLargeDownload(std::shared_ptr<TransferContext> context, const QUrl& uri,
                          std::shared_ptr<IIvraFolder> folder, QString fileName);
  BackgroundLargeDownload(std::shared_ptr<TransferContext> context, const Platform::JournalEntry& unfinished);

 private:
  Task<Platform::TransferRequest::Kind> prepareAsync() override;
  Task<std::optional<int>> concludeAttemptAsync(Platform::TransferOutcome outcome) override;
  Task<> cleanupAsync(bool succeeded) override;
  Task<> goOnFromJournalAsync();

  std::shared_ptr<IIvraFolder> _folder;
  QString _fileName;
  std::shared_ptr<IIvraFile> _partial;
};

/// Every attempt sends the file from its beginning.
class BackgroundLargeUpload final : public LargeTransfer {
 public:
  /// Without a source, it is the entry's file.
  BackgroundLargeUpload(std::shared_ptr<TransferContext> context, const Platform::JournalEntry& entry,
                        std::shared_ptr<IIvraFile> source = {});

  void Cancel() override;

 private:
  Task<Platform::TransferRequest::Kind> prepareAsync() override;
  Task<std::optional<int>> concludeAttemptAsync(Platform::TransferOutcome outcome) override;
  Task<> cleanupAsync(bool succeeded) override;

  std::shared_ptr<IIvraFile> _source;
};

}  // namespace Ivra::Core::UI
