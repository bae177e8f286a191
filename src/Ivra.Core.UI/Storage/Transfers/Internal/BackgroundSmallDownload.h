#pragma once
#include "Ivra.Core.UI/Storage/Transfers/Internal/BackgroundTransfer.h"

namespace Ivra::Core::UI {

/// Fetches into "name.tmp", which takes the name when it is whole.
class BackgroundSmallDownload final : public BackgroundTransfer {
 public:
  BackgroundSmallDownload(std::shared_ptr<TransferContext> context, QUrl uri, std::shared_ptr<IIvraFolder> folder,
                          QString fileName);

 private:
  Task<std::optional<Failure>> runAsync() override;
  Task<bool> retryAsync();
  Task<Platform::TransferOutcome> attemptAsync();
  Task<Platform::TransferOutcome> fetchAsync(std::shared_ptr<IIvraFile> file);

  std::shared_ptr<IIvraFolder> _folder;
  QString _fileName;
  int _lastStatus = 0;  // Of the last answer to any attempt.
};

}  // namespace Ivra::Core::UI
