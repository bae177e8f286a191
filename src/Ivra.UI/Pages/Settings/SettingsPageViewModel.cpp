#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"

#include <QRegularExpression>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.UI/Pages/Common/AddLocalSource.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/ProjectLoading/KioskUniverse.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI {
namespace {

using Platform::ApplicationPackage;

#ifdef NDEBUG
constexpr auto SignatureKey = "SettingsPage.Signature.Sideloaded";
#else
constexpr auto SignatureKey = "SettingsPage.Signature.Debug";
#endif

/// Empty where there is none.
QString sourceUIdOfCurrentProject() {
  const auto project = Resolve<AppService>()->CurrentProject();
  const auto universe = project ? project->UniverseInfo() : nullptr;
  return universe && universe->Source() ? universe->Source()->UId() : QString();
}

/// A failure to store it is shown to the user.
template <class T>
void store(const Sdk::UserSetting<T>& setting, T value) {
  Safe::Forget(Resolve<ITaskService>()->CheckAsync([&] { Resolve<ISettings>()->Set(setting, value); }));
}

}  // namespace

PluginSettingsViewModel::PluginSettingsViewModel(const Sdk::PluginInfo& plugin, std::shared_ptr<QObject> viewModel) {
  SetName(plugin.Name);
  SetView({plugin.SettingsPanel.Address.toString(), std::move(viewModel)});
}

SettingsPageViewModel::SettingsPageViewModel(SettingsPageArgs args) : _args(args) {
  _universesSources.Follow(
      Resolve<UniverseService>()->Sources(),
      [inUse = args.ReturnToProject ? sourceUIdOfCurrentProject() : QString()](const auto& source) {
        return MakeShared<SettingsUniverseSourceViewModel>(source, source->UId() != inUse);
      },
      [](const auto& source) {
        return source->Origin() != UniverseOrigin::Samples || !Resolve<AppService>()->DisableDemoContent();
      });
  _pluginsSettings.Follow(
      Resolve<PluginService>()->Plugins(),
      [](const auto& plugin) {
        const std::shared_ptr<QObject> viewModel = PluginService::CreateSettingsView(*plugin);
        return viewModel ? MakeShared<PluginSettingsViewModel>(*plugin, viewModel) : nullptr;
      },
      [](const auto& plugin) { return static_cast<bool>(plugin->SettingsPanel); });
}

void SettingsPageViewModel::OnNavigatedTo() {
  Safe::Forget(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync());
}

void SettingsPageViewModel::OnBackRequested() {
  if (!_changingOver.IsDone()) return;
  if (_args.ReturnToProject && IsKiosk() && !_wasKiosk) {
    ClassLogger().UIAction("Settings.GoToKiosk");
    Safe::Forget(_changingOver = enterKioskAsync());
  } else if (_wasKiosk && !IsKiosk() && !IsSharedComputer()) {  // There, the next person may be a stranger.
    ClassLogger().UIAction("Settings.LeaveKiosk");
    Safe::Forget(_changingOver = leaveKioskAsync());
  } else {
    goBack();
  }
}

void SettingsPageViewModel::goBack() const {
  if (_args.ReturnToProject) {
    ClassLogger().UIAction("Settings.GoBackTo.ProjectLoadingPage");
    Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
  } else {
    ClassLogger().UIAction("Settings.GoBackTo.StartPage");
    Resolve<IUIService>()->GoBack();
  }
}

/// A kiosk drops what is on its board like a visitor's work. The presenter's waits until the kiosk has ended.
Task<> SettingsPageViewModel::enterKioskAsync() {
  const auto enter = []() -> Task<> {
    co_await Resolve<AppService>()->CloseProjectAsync(UnsavedWork::Keep);
    if (!co_await TryEnterKioskAsync()) Resolve<IUIService>()->GoBackTo<StartPageViewModel>();
  };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(enter, Res::Get("ProjectPage.SaveRequest.Closing"));
}

/// What has waited behind the kiosk comes back as at a start, in place of the kiosk's own board.
Task<> SettingsPageViewModel::leaveKioskAsync() {
  const auto self = SharedFrom(this);
  std::optional<ProjectInfo> waiting;
  const auto leave = [&waiting]() -> Task<> {
    const auto app = Resolve<AppService>();
    co_await Resolve<AppStorageService>()->ForgetVisitorsAsync();
    waiting = co_await app->RecoverLastProjectAsync();
    if (waiting) co_await app->CloseProjectAsync();
  };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(leave, Res::Get("ProjectPage.SaveRequest.Closing"));
  waiting ? EnterProject([&](AppService& app) { app.OpenProject(*waiting); }) : goBack();
}

// Locations

void SettingsPageViewModel::SelectSource(SettingsUniverseSourceViewModel* source) {
  for (const auto& each : _universesSources.Snapshot()) each->SetIsSelected(each.get() == source);
}

RelayCommand* SettingsPageViewModel::AddDiscoverySourceCommand() {
  return GetCheckCommand({}, []() -> Task<> { co_await AddLocalSourceAsync("Settings.AddDiscoverySource"); });
}

// The kiosk

bool SettingsPageViewModel::IsKiosk() const { return Resolve<ISettings>()->Get(Settings::Kiosk); }

void SettingsPageViewModel::SetIsKiosk(bool isKiosk) {
  store(Settings::Kiosk, isKiosk);
  ClassLogger().UIAction("Settings.Kiosk", {.Properties = {{"Enabled", Json(isKiosk).ToText()}}});
  RaisePropertiesChanged(&SettingsPageViewModel::autoResetIntervalChanged, &SettingsPageViewModel::isKioskChanged);
}

QString SettingsPageViewModel::AutoResetInterval() const {
  return Format("{0}", Resolve<ISettings>()->Get(Settings::Workspace::AutoResetInterval));
}

QString SettingsPageViewModel::EnterAutoResetInterval(QString typed) {
  static const QRegularExpression other("[^0-9.,]"), interval("^[0-9]{0,2}([.,][0-9]?)?");
  const QString text = interval.match(typed.remove(other)).captured();
  const double minutes = QString(text).replace(u',', u'.').toDouble();  // "1,5" is one and a half in any language.
  if (text.isEmpty() || minutes == Resolve<ISettings>()->Get(Settings::Workspace::AutoResetInterval)) return text;
  store(Settings::Workspace::AutoResetInterval, minutes);
  ClassLogger().UIAction("Settings.Kiosk.AutoReset", {.Properties = {{"Interval", AutoResetInterval()}}});
  RaisePropertyChanged(&SettingsPageViewModel::autoResetIntervalChanged);
  return text;
}

// Upkeep

RelayCommand* SettingsPageViewModel::ClearCacheCommand() {
  return GetCheckCommand("Settings.ClearCache", []() -> Task<> {
    co_await Resolve<ITaskService>()->CheckWithLoadingAsync(
        [](UIProgress progress) { return Resolve<AppService>()->ClearCacheAsync(std::move(progress)); },
        Res::Get("SettingsPage.SettingsPageViewModel.ClearingCache"));
  });
}

RelayCommand* SettingsPageViewModel::ShareAppTracesCommand() {
  static constexpr auto ActionName = "Settings.ShareAppTraces";
  return GetCheckCommand(ActionName, [] {
    return Resolve<ISettings>()->IsSharedMode() ? ApplicationTracesHelper::ShareApplicationTracesAsync(ActionName)
                                                : ApplicationTracesHelper::OpenTracesFolderAsync();
  });
}

bool SettingsPageViewModel::IsSharedComputer() const { return Resolve<ISettings>()->IsSharedMode(); }

QString SettingsPageViewModel::PackageInfoTitle() const {
  return Res::Format("SettingsPage.About", ApplicationPackage::Current().DisplayName);
}

QString SettingsPageViewModel::PackageInfo() const {
  const ApplicationPackage& package = ApplicationPackage::Current();
  const QLocale dates = Framework::DateCulture(Res::GetCurrentCulture());
  const auto dateText = [&](const auto& date) { return dates.toString(date, QLocale::ShortFormat); };
  const std::pair<const char*, QString> facts[] = {
      {"SettingsPage.AboutVersion", package.Version.AsString()},
      {"SettingsPage.AboutSignature", Res::Get(SignatureKey)},
      {"SettingsPage.AboutInstallOrUpdateDate", dateText(ApplicationPackage::InstalledDate().toLocalTime())},
      {"SettingsPage.AboutBranch", package.Branch},
      {"SettingsPage.AboutBuildDate", dateText(package.BuildDate)},
  };
  QStringList lines;
  for (const auto& [label, value] : facts)
    if (!value.isEmpty()) lines << Res::Get(label) + " : " + value;
  return lines.join('\n');
}

}  // namespace Ivra::UI
