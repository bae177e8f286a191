#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Setup/Setup.h"

namespace Ivra::UI {

Task<> SetupLoadingPageViewModel::HandleActivationAsync(std::shared_ptr<IAppActivation> activation) {
  const auto ui = Resolve<IUIService>();
  const bool hasRun = co_await Resolve<ITaskService>()->CheckAsync([activation]() -> Task<> {
    co_await Setup::EnsureShellInitializedAsync();
    co_await activation->HandleAsync(AppActivationUIContext::SetupLoading);
  });
  const bool hasLedOn = !std::dynamic_pointer_cast<SetupLoadingPageViewModel>(ui->CurrentPage());
  if (!hasRun || (!activation->Handled && !hasLedOn)) ui->NavigateTo<StartPageViewModel>();
}

}  // namespace Ivra::UI
