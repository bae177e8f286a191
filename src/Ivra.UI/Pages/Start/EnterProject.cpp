/*
 * Runs a callback on the app service and then navigates to the project loading page, unless the
 * visit has already ended.
 */
#include "Ivra.UI/Pages/Start/EnterProject.h"

#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

namespace Ivra::UI {

void EnterProject(const std::stop_token& visit, const std::function<void(AppService&)>& open) {
  if (visit.stop_requested()) return;
  open(*Resolve<AppService>());
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
}

}  // namespace Ivra::UI
