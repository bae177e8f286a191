#pragma once
#include "Ivra.UI/Activation/Internal/AppActivationBase.h"
#include "Ivra.UI/Pages/ShareTarget/ShareOperation.h"

namespace Ivra::UI {

/// Shows what another program shares, and puts it onto a board once the user agrees.
class ShareOperationAppActivation final : public AppActivationBase {
 public:
  /// Nothing stands for what the clipboard holds.
  explicit ShareOperationAppActivation(std::optional<ShareOperation> shared)
      : AppActivationBase("ShareOperationAppActivation"), _shared(std::move(shared)) {}

 private:
  Task<> HandleCoreAsync(AppActivationUIContext context) override;

  const std::optional<ShareOperation> _shared;
};

}  // namespace Ivra::UI
