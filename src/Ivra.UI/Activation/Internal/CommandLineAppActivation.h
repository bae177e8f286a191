#pragma once
#include "Ivra.Platform/Processes/SingleInstance.h"
#include "Ivra.UI/Activation/Internal/AppActivationBase.h"

namespace Ivra::UI {

/// "addsource" makes the working folder a source; "autolocalsource PATH" lets it stand for a path of the settings.
class CommandLineAppActivation final : public AppActivationBase {
 public:
  /// Whether the argument is meant as something other than a file.
  static bool IsVerbOrSwitch(const QString& argument);

  explicit CommandLineAppActivation(Platform::Invocation invocation)
      : AppActivationBase("CommandLineAppActivation"), _invocation(std::move(invocation)) {}

 private:
  Task<> HandleCoreAsync(AppActivationUIContext context) override;

  const Platform::Invocation _invocation;
};

}  // namespace Ivra::UI
