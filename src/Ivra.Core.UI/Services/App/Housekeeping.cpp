#include "Ivra.Core.UI/Services/App/Housekeeping.h"

#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};
constexpr auto FirstRunKey = "app.firstRun";

/// Sessions hold work. A package that was made within the last day may still be read by whoever it was handed to.
std::vector<FilePath> temporaryItemsInUse(const FilePath& folder) {
  std::vector<FilePath> paths = BackgroundSyncService::FilesBeingUploaded();
  paths.push_back(folder / "sessions");
  if (const FilePath packages = folder / "packages"; Disk::Exists(packages))
    for (const Disk::Entry& each : Disk::List(packages))
      if (each.Modified().addDays(1) > QDateTime::currentDateTime()) paths.push_back(each.Path);
  return paths;
}

void clearFolder(const FilePath& folder, const std::vector<FilePath>& spared) {
  for (const Disk::Entry& entry : Disk::List(folder)) {
    if (Contains(spared, entry.Path)) continue;
    if (std::ranges::any_of(spared, [&](const FilePath& path) { return path.IsInside(entry.Path); }))
      clearFolder(entry.Path, spared);
    else
      Disk::Delete(entry.Path);
  }
}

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
  co_await RunInBackground(
      [folder = ApplicationData::TemporaryFolder()] { clearFolder(folder, temporaryItemsInUse(folder)); });
}

bool Housekeeping::DisplayTutorial() const {
  const auto settings = Resolve<ISettings>();
  return !settings->Get(Settings::Tutorial::Disable) && !settings->IsSharedMode() &&
         ApplicationDataContainer().Value(FirstRunKey) != Json(false);
}

void Housekeeping::OnTutorialCompleted() const { ApplicationDataContainer().SetValue(FirstRunKey, false); }

}  // namespace Ivra::Core::UI
