#include "Ivra.Office365Plugin/Settings/OneDriveSettingsPanelViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Office365Plugin/Settings/SettingsDrivesViewModel.h"

namespace Ivra::Office365Plugin {

std::shared_ptr<OneDriveSettingsPanelViewModel> OneDriveSettingsPanelViewModel::Create() {
  const auto panel = MakeShared<OneDriveSettingsPanelViewModel>();
  Safe::Forget(panel->updateAccountConnectedAsync());
  return panel;
}

OneDriveSettingsPanelViewModel::OneDriveSettingsPanelViewModel() : _service(Resolve<IOneDriveForBusinessService>()) {}

Task<> OneDriveSettingsPanelViewModel::updateAccountConnectedAsync() {
  const auto self = SharedFrom(this);
  SetHasAccountConnected(co_await _service->HasAccountConnectedAsync());
}

RelayCommand* OneDriveSettingsPanelViewModel::AddDriveCommand() {
  return GetCheckCommand("OneDrive.AddDriveDialog", [] { return SettingsDrivesViewModel::ShowAsync(); },
                         {.CanExecute = [this] { return HasAccountConnected(); }});
}

RelayCommand* OneDriveSettingsPanelViewModel::ManageAccountCommand() {
  return GetCheckCommand("MSAccount.Manage", [this]() -> Task<> {
    co_await _service->ManageAsync();
    co_await updateAccountConnectedAsync();
  });
}

}  // namespace Ivra::Office365Plugin
