#pragma once
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

/// A plain launch asks for nothing: a start ends on the start page, and a running program stays where it is.
class DefaultAppActivation final : public IAppActivation {
 public:
  Task<> HandleAsync(AppActivationUIContext) override { co_return; }
};

}  // namespace Ivra::UI
