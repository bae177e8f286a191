#pragma once
#include "Ivra.UI/Activation/AppActivation.h"

namespace Ivra::UI {

/// A plain launch: it leads to the start page, and leaves a running program where it is.
class DefaultAppActivation final : public IAppActivation {
 public:
  Task<> HandleAsync(AppActivationUIContext context) override;
};

}  // namespace Ivra::UI
