#include "Ivra.UI/Activation/Internal/AppActivationBase.h"

#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Ivra.UI/Services/UIService.h"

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

Task<> AppActivationBase::EnsureBoardAsync() {
  if (Resolve<AppService>()->CurrentProject()) co_return;
  OpenUniverse(nullptr);

  // The handler alone holds the source, so that the wait ends with the window.
  std::optional<TaskSource<>> loaded(std::in_place);
  const Task<> loading = loaded->GetTask();
  const Subscription following = Resolve<UIService>()->Navigated.Subscribe([source = *loaded] { source.SetResult(); });
  loaded.reset();
  co_await loading;
  if (!Resolve<AppService>()->CurrentProject()) throw OperationCanceledException();
}

}  // namespace Ivra::UI
