#include "Ivra.UI/Activation/Internal/AppActivationBase.h"

#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

namespace Ivra::UI {
namespace {

QString nameOf(AppActivationUIContext context) {
  using enum AppActivationUIContext;
  return context == SetupLoading ? "SetupLoading" : context == Start ? "Start" : "Project";
}

}  // namespace

Task<> AppActivationBase::HandleAsync(AppActivationUIContext context) {
  co_await HandleCoreAsync(context);
  const std::optional<Trace> trace = GetTrace();
  if (!Handled || !trace) co_return;
  const bool isAnonymous = Resolve<Framework::IvraAnalyticsData>()->AnalyticsAnonymized();
  Log.UIAction(nameOf(context) + ".Activation." + trace->UIAction,
               {.Properties = isAnonymous ? UIProperties() : trace->UIParameters});
}

QString AppActivationBase::UIString() const { return Res::Get("Activation.External"); }

void AppActivationBase::OpenProject(const ProjectInfo& project, JsonObject data) {
  Resolve<AppService>()->OpenProject(project, std::move(data));
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
}

void AppActivationBase::OpenUniverse(std::shared_ptr<IUniverseInfo> universe) {
  Resolve<AppService>()->OpenNewProject(std::move(universe));
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
}

void AppActivationBase::PutOnBoard(std::vector<std::shared_ptr<IIvraFile>> files) {
  const auto app = Resolve<AppService>();
  if (app->CurrentProject()) return app->ImportFiles(files);
  app->OpenNewProject(nullptr);
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>(std::move(files));
}

}  // namespace Ivra::UI
