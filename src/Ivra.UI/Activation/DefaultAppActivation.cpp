#include "Ivra.UI/Activation/DefaultAppActivation.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"

namespace Ivra::UI {

Task<> DefaultAppActivation::HandleAsync(AppActivationUIContext context) {
  if (context == AppActivationUIContext::SetupLoading) Resolve<IUIService>()->NavigateTo<StartPageViewModel>();
  co_return;
}

}  // namespace Ivra::UI
