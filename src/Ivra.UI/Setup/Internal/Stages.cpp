#include "Ivra.UI/Setup/Internal/Stages.h"

#include <malloc.h>

#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"
#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI::Setup {
namespace {

constexpr Logger logger{"Setup"};

Task<> registerPluginsAsync(std::vector<PluginAssembly> assemblies) {
  const auto plugins = Resolve<PluginService>();
  TimeSlice slice;
  for (const PluginAssembly& assembly : assemblies) {
    logger.Debug("Register " + assembly.Name);
    plugins->RegisterPlugins(assembly.Name, assembly.Register);
    co_await slice.GiveWayAsync();
  }
}

/// Nothing that the first page shows depends on them.
Task<> resumeTransfersAsync() {
  co_await Resolve<UIService>()->FirstPageAsync();
  co_await Resolve<IBackgroundSyncService>()->EnsureAllResumedAsync();
}

/// Whoever shows the account hears of it by `AccountAdded`.
Task<> restoreAccountAsync() {
  co_await Resolve<UIService>()->FirstPageAsync();
  if (Resolve<ISettings>()->Get(Settings::Offline)) co_return;
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  co_await accounts->CheckOrganizationAccountAsync();
}

}  // namespace

Task<> Stages::initializeMinimalServicesAsync() {
  const auto self = shared_from_this();
  logger.Info("Initialize minimal services");
  co_await Resolve<SettingsService>()->InitializeAsync();
  Resolve<MicrosoftStoreService>()->Initialize();
  Safe::Forget(resumeTransfersAsync());
  logger.Info("Register background plugins");
  co_await registerPluginsAsync(_handler.BackgroundPlugins);
  if (_handler.BackgroundPlugins.empty())
    logger.Debug("No background plugin, skip background task registration.");
  else
    _backgroundTask.Register();
}

Task<> Stages::initializeShellAsync() {
  const auto self = shared_from_this();
  co_await _minimal.EnsureInitializedAsync();
  logger.Info("Initialize platform service");
  co_await Resolve<PlatformService>()->InitializeAsync();
  logger.Info("Register shell plugins");
  co_await registerPluginsAsync(_handler.ShellPlugins);
  if (_handler.OnShellInitializing) _handler.OnShellInitializing();
  Safe::Forget(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
}

Task<> Stages::lateInitializeShellAsync() {
  const auto self = shared_from_this();
  co_await _shell.EnsureInitializedAsync();
  co_await Resolve<UIService>()->NextFrameAsync();
  Resolve<IExportService>();  // It removes the files of earlier exports.
  Safe::Forget(restoreAccountAsync());
  logger.Info("Register other plugins");
  co_await registerPluginsAsync(_handler.OtherPlugins);
  logger.Info("Populate default templates");
  co_await Resolve<AppStorageService>()->PopulateDefaultTemplatesItemsSourceAsync();
  co_await Resolve<UniverseService>()->EnsureSourcesLoadedAsync();
  co_await RunInBackground([] { malloc_trim(0); });  // The allocator would keep what only the start has needed.
}

}  // namespace Ivra::UI::Setup
