#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Office365Plugin/IOneDriveForBusinessService.h"

namespace Ivra::Office365Plugin {

/// The plug-in's part of the settings page.
class OneDriveSettingsPanelViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Create makes it.")
  IVRA_READONLY_PROPERTY(bool, HasAccountConnected, hasAccountConnected, false)
  IVRA_COMMAND(AddDriveCommand, addDriveCommand)
  IVRA_COMMAND(ManageAccountCommand, manageAccountCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/Office365Plugin/Settings/OneDriveSettingsPanel.qml";

  static std::shared_ptr<OneDriveSettingsPanelViewModel> Create();
  OneDriveSettingsPanelViewModel();

 private:
  Task<> updateAccountConnectedAsync();

  const std::shared_ptr<IOneDriveForBusinessService> _service;
};

}  // namespace Ivra::Office365Plugin
