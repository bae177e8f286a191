#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.UI/Pages/Settings/SettingsUniverseSourceViewModel.h"

namespace Ivra::UI {

/// A plug-in's section of the settings. Its view stands on a dark surface, as high as its `implicitHeight`.
class PluginSettingsViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The settings page makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, View, view)

 public:
  PluginSettingsViewModel(const Sdk::PluginInfo& plugin, std::shared_ptr<QObject> viewModel);
};

struct SettingsPageArgs {
  /// The current project waits behind the page, to be prepared again.
  bool ReturnToProject = false;
};

class SettingsPageViewModel : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  IVRA_LIST(universesSources)
  IVRA_COMMAND(AddDiscoverySourceCommand, addDiscoverySourceCommand)
  IVRA_COMPUTED_PROPERTY(bool, IsKiosk, isKiosk)
  /// In minutes.
  IVRA_COMPUTED_PROPERTY(QString, AutoResetInterval, autoResetInterval)
  IVRA_COMMAND(ClearCacheCommand, clearCacheCommand)
  IVRA_COMMAND(ShareAppTracesCommand, shareAppTracesCommand)
  IVRA_LIST(pluginsSettings)
  IVRA_COMPUTED_PROPERTY(QString, PackageInfoTitle, packageInfoTitle)
  IVRA_COMPUTED_PROPERTY(QString, PackageInfo, packageInfo)
  IVRA_COMPUTED_PROPERTY(bool, IsSharedComputer, isSharedComputer)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Settings/SettingsPage.qml";

  explicit SettingsPageViewModel(SettingsPageArgs args = {});
  void OnNavigatedTo() override;
  bool IsWayBack() const override { return false; }
  Q_INVOKABLE void OnBackRequested() override;
  void OnPageWanted() override { OnBackRequested(); }

  Q_INVOKABLE void SelectSource(Ivra::UI::SettingsUniverseSourceViewModel* source);
  Q_INVOKABLE void SetIsKiosk(bool isKiosk);
  /// Keeps the first two digits of what was typed, and gives them back. Without any, the setting stays.
  Q_INVOKABLE QString EnterAutoResetInterval(QString typed);

 private:
  void goBack() const;
  static Task<> enterKioskAsync();
  Task<> leaveKioskAsync();

  const SettingsPageArgs _args;
  const bool _wasKiosk = IsKiosk();
  Task<> _changingOver = CompletedTask();  // To the kiosk, or back: the page is wanted only once.
  ObservableCollectionMapper<std::shared_ptr<IUniverseSource>, SettingsUniverseSourceViewModel> _universesSources;
  ObservableCollectionMapper<std::shared_ptr<const Sdk::PluginInfo>, PluginSettingsViewModel> _pluginsSettings;
};

}  // namespace Ivra::UI
