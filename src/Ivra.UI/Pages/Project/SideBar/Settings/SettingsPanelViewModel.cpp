#include "Ivra.UI/Pages/Project/SideBar/Settings/SettingsPanelViewModel.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/Project/Internal/ProjectExit.h"
#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"

namespace Ivra::UI {
namespace {

namespace Workspace = Settings::Workspace;

UIActionDetails enabled(bool isEnabled) { return {.Properties = {{"enabled", isEnabled ? "True" : "False"}}}; }

}  // namespace

SettingsPanelViewModel::SettingsPanelViewModel(std::shared_ptr<IProject> project, std::shared_ptr<ProjectExit> exit)
    : _project(std::move(project)),
      _exit(std::move(exit)),
      _settings(Resolve<ISettings>()),
      _session(Resolve<ISessionService>()) {
  SetIsPresenterLocked(_project->UniverseMetadata().TryGetValue<QString>("menu.position").has_value());
  SetAdvancedSettingsDisabled(_settings->Get(Workspace::Ui::DisableAdvancedSettings));
  SetSavingDisabled(_settings->Get(Workspace::DisableSaving));
  SetIsHelpEnabled(!_settings->IsSharedMode() && !_settings->Get(Settings::Support::Address).isEmpty());
  read();
  _following += _session->Settings().ParameterChanged.Subscribe([this](const QString&) { read(); });
  _following += _exit->Saved.Subscribe([this] { SaveAsCommand()->RaiseCanExecuteChanged(); });
}

void SettingsPanelViewModel::read() {
  const ISessionSettings& now = _session->Settings();
  SetEnableItemRotation(now.EnableItemRotation());
  SetEnableTape(now.EnableTape());
  SetIsPresenterPositionLeft(now.PresenterPosition() == SideBarSide::Left);
  SetIsPresenterPositionRight(now.PresenterPosition() == SideBarSide::Right);
}

void SettingsPanelViewModel::ChangeItemRotation(bool isEnabled) {
  ClassLogger().UIAction("Sidebar.Settings.SetRotation", enabled(isEnabled));
  _settings->Set(Workspace::EnableItemRotation, isEnabled);
}

void SettingsPanelViewModel::ChangeTape(bool isEnabled) {
  ClassLogger().UIAction("Sidebar.Settings.SetTape", enabled(isEnabled));
  _settings->Set(Workspace::EnableTape, isEnabled);
}

RelayCommand* SettingsPanelViewModel::ChangePresenterPositionCommand() {
  return GetCheckCommand<bool>("Sidebar.Settings.SetPresenterPosition", [this](bool isRight) {
    changePresenterPosition(isRight ? SideBarSide::Right : SideBarSide::Left);
  });
}

void SettingsPanelViewModel::changePresenterPosition(SideBarSide side) {
  if (IsPresenterLocked()) {
    SetExplainsLock(true);
    return _explaining.Start(3s, [this] { SetExplainsLock(false); });
  }
  const auto position = _session->Settings().PresenterPosition() == side ? std::nullopt : std::optional(side);
  ClassLogger().UIAction("Sidebar.Settings.PresenterHand",
                         {.Properties = {{"position", position ? NameOf(side) : "none"}}});
  _settings->Set(Workspace::Presenter::Position, position);
}

RelayCommand* SettingsPanelViewModel::SaveAsCommand() {
  return GetCheckCommand("SideBar.Settings.ProjectPackage.SaveAs", [this] { return _exit->SaveAsAsync(); },
                         {.CanExecute = [this] { return !_project->IsNew(); }});
}

RelayCommand* SettingsPanelViewModel::ShareAppTracesCommand() {
  constexpr auto name = "SideBar.Settings.ShareAppTraces";
  if (_settings->IsSharedMode())  // Its user shall not browse the computer.
    return GetCheckCommand({}, [] { return ApplicationTracesHelper::ShareApplicationTracesAsync(name); });
  return GetCheckCommand(name, [] { return ApplicationTracesHelper::OpenTracesFolderAsync(); });
}

RelayCommand* SettingsPanelViewModel::SendFeedbackCommand() {
  return GetCheckCommand("SideBar.Settings.Help.SendFeedback", [this]() -> Task<> {
    QUrl mail("mailto:");
    mail.setPath(_settings->Get(Settings::Support::Address));
    if (!co_await LaunchAsync(mail))
      throw Exception(Res::Format("ProjectPage.SideBar.SettingsPanel.CannotMail", mail.path()));
  });
}

}  // namespace Ivra::UI
