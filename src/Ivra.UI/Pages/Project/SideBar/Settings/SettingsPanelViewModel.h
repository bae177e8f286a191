#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::UI {

class ProjectExit;

/// The few settings that a presenter changes on the spot. It follows changes that are made anywhere else.
class SettingsPanelViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A side bar makes it.")
  IVRA_READONLY_PROPERTY(bool, EnableItemRotation, enableItemRotation)
  IVRA_READONLY_PROPERTY(bool, EnableTape, enableTape)
  IVRA_READONLY_PROPERTY(bool, IsPresenterPositionLeft, isPresenterPositionLeft)
  IVRA_READONLY_PROPERTY(bool, IsPresenterPositionRight, isPresenterPositionRight)
  /// The universe has fixed the side of the menus.
  IVRA_READONLY_PROPERTY(bool, IsPresenterLocked, isPresenterLocked)
  /// For a moment after somebody has tried to change that.
  IVRA_READONLY_PROPERTY(bool, ExplainsLock, explainsLock, false)
  IVRA_READONLY_PROPERTY(bool, AdvancedSettingsDisabled, advancedSettingsDisabled)
  IVRA_READONLY_PROPERTY(bool, SavingDisabled, savingDisabled)
  IVRA_READONLY_PROPERTY(bool, IsHelpEnabled, isHelpEnabled)

  /// Takes whether it is the right side. The side that is chosen already is given up.
  IVRA_COMMAND(ChangePresenterPositionCommand, changePresenterPositionCommand)
  IVRA_COMMAND(SaveAsCommand, saveAsCommand)
  IVRA_COMMAND(ShareAppTracesCommand, shareAppTracesCommand)
  IVRA_COMMAND(SendFeedbackCommand, sendFeedbackCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/SideBar/Settings/SettingsPanel.qml";

  SettingsPanelViewModel(std::shared_ptr<IProject> project, std::shared_ptr<ProjectExit> exit);

  Q_INVOKABLE void ChangeItemRotation(bool isEnabled);
  Q_INVOKABLE void ChangeTape(bool isEnabled);

 private:
  void read();
  void changePresenterPosition(SideBarSide side);

  const std::shared_ptr<IProject> _project;
  const std::shared_ptr<ProjectExit> _exit;
  const std::shared_ptr<ISettings> _settings;
  const std::shared_ptr<ISessionService> _session;
  Timer _explaining;
  Subscriptions _following;
};

}  // namespace Ivra::UI
