#include "Ivra.UI/Setup/Internal/CloudBackgroundTask.h"

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI::Setup {
namespace {

constexpr Logger logger{"Setup"};

Task<> refreshAsync() {
  co_await Resolve<IStartStages>()->EnsureMinimalServicesInitializedAsync();
  co_await Resolve<UniverseService>()->BackgroundUpdateCloudSourcesAsync();
}

}  // namespace

void CloudBackgroundTask::Register() {
  _hourly.StartRepeating(60min, [] { Safe::Forget("OnBackgroundActivation", RunAsync()); });
  logger.Debug("Cloud background task registered.");
}

Task<bool> CloudBackgroundTask::RunAsync() {
  logger.Info("Background activation from CloudBackgroundTask");
  const std::exception_ptr failure = co_await FailureOf(refreshAsync());
  if (failure && !IsCancellation(failure))
    logger.Error("Failed to update cloud universes source in background", failure);
  co_return !failure;
}

}  // namespace Ivra::UI::Setup
