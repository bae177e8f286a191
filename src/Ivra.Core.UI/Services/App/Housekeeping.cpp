#include "Ivra.Core.UI/Services/App/Housekeeping.h"

#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};
constexpr auto FirstRunKey = "app.firstRun";

}  // namespace

std::shared_ptr<UniverseService> Housekeeping::Universes() const { return Resolve<UniverseService>(); }

Task<> Housekeeping::AddSourceAsync(Sdk::UniverseSourceActivationAttributes attributes) const {
  logger.Info("Add source " + attributes.Path);
  return Universes()->AddSourceAsync(std::move(attributes));
}

Task<std::shared_ptr<IUniverseInfo>> Housekeeping::TryImportUniverseFileAsync(std::shared_ptr<IIvraFile>) const {
  logger.Info("Trying to read universe file");
  return FailedTask<std::shared_ptr<IUniverseInfo>>(
      std::make_exception_ptr(NotSupportedException(Res::Get("AppService.UniverseFileNotSupported"))));
}

bool Housekeeping::DisableDemoContent() const { return Resolve<ISettings>()->Get(Settings::DisableDemosContent); }

Task<> Housekeeping::InstallSampleUniversesAsync(UIProgress progress) const {
  logger.Info("Install sample universes");
  return Universes()->ExtractSampleUniversesAsync({.Sink = progress});
}

Task<> Housekeeping::ClearCacheAsync(UIProgress progress) const {
  logger.Info("Clearing cache");
  const ItemProgressInfo report{.Receiver = [progress](const QString& message, std::optional<double> fraction) {
    if (progress) progress->Report(message, fraction);
  }};
  for (const auto& plugin : Resolve<PluginService>()->Plugins().Snapshot()) {
    if (!plugin->Cache) continue;
    report.OnProgress(Res::Format("AppService.ClearingPluginCache", plugin->Name));
    co_await plugin->Cache->ClearCacheAsync(report);
  }
  report.OnProgress(Res::Get("AppService.ClearingTempFolder"));
  co_await Resolve<AppStorageService>()->ClearTemporaryFolderAsync();
}

bool Housekeeping::DisplayTutorial() const {
  const auto settings = Resolve<ISettings>();
  return !settings->Get(Settings::Tutorial::Disable) && !settings->IsSharedMode() &&
         ApplicationDataContainer().Value(FirstRunKey) != Json(false);
}

void Housekeeping::OnTutorialCompleted() const { ApplicationDataContainer().SetValue(FirstRunKey, false); }

}  // namespace Ivra::Core::UI
