/*
 * Makes a project current and then shows the loading page, which carries on with it.
 */
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"

#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

namespace Ivra::UI {

void EnterProject(const std::function<void(AppService&)>& open, std::vector<std::shared_ptr<IIvraFile>> files) {
  // This must come first, as the loading page prepares whatever project is current by then.
  open(*Resolve<AppService>());
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>(ProjectLoadingArgs{.FilesToImport = std::move(files)});
}

void EnterProject(const std::stop_token& visit, const std::function<void(AppService&)>& open) {
  if (!visit.stop_requested()) EnterProject(open);
}

}  // namespace Ivra::UI
