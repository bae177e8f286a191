#include "Ivra.Core.UI/Services/ApplicationServices.h"

#include "Ivra.Core.UI/Services/Accounts/AccountService.h"
#include "Ivra.Core.UI/Services/Accounts/MicrosoftAccountsService.h"
#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"
#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Core.UI/Services/Plugins/ItemActionsService.h"
#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Core.UI/Services/SessionService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"
#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Platform/Launcher.h"
#include "Ivra.Platform/Live/ILiveMedia.h"
#include "Ivra.Platform/Live/IScreenCastReceiver.h"
#include "Ivra.Platform/ScreenSaver.h"

namespace Ivra::Core::UI {
namespace {

using Framework::HttpClientService;

SyncLimits syncLimitsOf(const ISettings& settings) {
  using namespace Settings::Sync;
  return {.MaxSmallFileSize = settings.Get(SmallDownloads::MaxFileSize),
          .MaxParallelSmall = settings.Get(SmallDownloads::MaxParallelRequests),
          .MaxParallelLarge = settings.Get(LargeDownloads::MaxParallelRequests),
          .BetweenSmallRetries = std::chrono::seconds(settings.Get(SmallDownloads::NbSecondsBetweenRetry)),
          .NbMaxErrors = settings.Get(NbMaxErrors),
          .NbMaxRetryOnStatusCodeError = static_cast<int>(settings.Get(NbMaxRetryOnStatusCodeError))};
}

MicrosoftAccountsConfiguration accountsConfigurationOf(const ISettings& settings) {
  using namespace Settings::Accounts::Microsoft;
  const QString authority = settings.Get(Authority);
  return {.AuthorityBase = authority.endsWith('/') ? authority : authority + '/',
          .GraphResource = settings.Get(Graph),
          .ClientIds = {{MSService::Graph, settings.Get(ClientIds::Graph)},
                        {MSService::Dynamics, settings.Get(ClientIds::Dynamics)},
                        {MSService::PowerBI, settings.Get(ClientIds::PowerBI)},
                        {MSService::Outlook, settings.Get(ClientIds::Outlook)}},
          .IsShared = settings.IsSharedMode()};
}

StorageSettings storageSettingsOf(const ISettings& settings) {
  return {.MaxProjectNameLength = settings.Get(Settings::Storage::MaxProjectNameLength),
          .AnySource = settings.Get(Settings::Start::Projects::Open::AnySource),
          .DisableIntegratedToolbox = settings.Get(Settings::Workspace::Ui::DisableIntegratedToolbox),
          .IsSharedMode = settings.IsSharedMode(),
          .StartingSource = settings.Get(Settings::Start::Sources::DefaultUId)};
}

/// For a service that follows some settings without knowing their keys.
template <class Values>
std::function<Values()> following(Values (*read)(const ISettings&)) {
  return [read, settings = Resolve<ISettings>()] { return read(*settings); };
}

std::shared_ptr<IBackgroundSyncService> makeTransfers() {
  return MakeShared<BackgroundSyncService>(following(syncLimitsOf), Resolve<HttpClientService>(),
                                           Resolve<Platform::INetworkStatus>(),
                                           Resolve<Platform::IDesktopNotifications>());
}

std::shared_ptr<IMicrosoftAccountsService> makeAccounts() {
  return MakeShared<MicrosoftAccountsService>(following(accountsConfigurationOf), Resolve<HttpClientService>(),
                                              Resolve<Platform::ISecretStore>(), Resolve<IDialogService>());
}

std::shared_ptr<UniverseService> makeUniverses() {
  return MakeShared<UniverseService>(Resolve<ISettings>(), following(storageSettingsOf),
                                     Resolve<Platform::IDriveWatcher>());
}

}  // namespace

void RegisterApplicationServices() {
  using namespace Framework::ServiceList;

  // The machine
  Add<Platform::INetworkStatus, Platform::NetworkStatus>();
  Add<Platform::IDesktopNotifications, Platform::DesktopNotifications>();
  Add<Platform::ISecretStore, Platform::KeyringSecretStore>();
  Add<Platform::IDriveWatcher>(Platform::CreateDriveWatcher);
  Add<Platform::Clipboard>();
  Add<Platform::Launcher>();
  Add<Platform::ScreenSaver>();
  Add<Platform::ILiveMedia>(Platform::CreateLiveMedia);
  Add<Platform::IScreenCastReceiver, Platform::NoScreenCastReceiver>();
  Add<PlatformService>();
  Alias<IPlatformService, PlatformService>();
  Add<HttpClientService>();
  Add<IBackgroundSyncService>(makeTransfers);

  // The user
  Add<SettingsService>();
  Alias<ISettings, SettingsService>();
  Add<AccountService>();
  Add<IMicrosoftAccountsService>(makeAccounts);
  Add<MicrosoftStoreService>();
  Add<Framework::IvraAnalyticsData>();

  // Content
  Add<ResourceService>();
  Add<ClipboardService>([] { return MakeShared<ClipboardService>(Resolve<Platform::Clipboard>()); });
  Add<PluginService>();
  Add<ItemActionsService>();

  // Universes and projects
  Add<AppStorageService>([] { return MakeShared<AppStorageService>(following(storageSettingsOf)); });
  Add<UniverseService>(makeUniverses);
  Alias<Sdk::IUniverseCloudSourceRegistar, UniverseService>();
  Add<ProjectService>();
  Add<AppService>();
  Add<ISessionService, SessionService>();
}

}  // namespace Ivra::Core::UI
