#include "Ivra.ActivitiesPlugin/Presenter/PresenterAction.h"

#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"PresenterActionViewModel"};

bool isOffered(const Sdk::IActivitySession& session) {
  const auto current = session.CurrentActivity();
  return session.State() == Sdk::SessionState::Created && !session.Users().IsEmpty() &&
         (!current || std::dynamic_pointer_cast<PresentersActivity>(current));
}

}  // namespace

std::shared_ptr<MenuAction> CreatePresenterAction(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const auto service = TryResolve<Sdk::IActivitiesService>();
  const auto session = service ? service->Session() : nullptr;
  if (!session || !instance->Item()->IsRemotelyControllable) return nullptr;
  // A project that was saved meanwhile would hide the slides' overview for good.
  if (!instance->IsRemotelyControlled() && instance->Data().HasValue(Presenter::ControlledByKey))
    instance->Data().Remove(Presenter::ControlledByKey);

  const auto made = MakeShared<MenuAction>("present");
  MenuAction& action = *made;
  action.SetLabel(Res::Get("Menu.Present.Label"));
  action.SetIcon(Glyphs::Presenter);
  action.SetIconView(QUrl("qrc:/Ivra/ActivitiesPlugin/Presenter/PresenterIcon.qml"));
  action.DefaultLocation = ActionLocation::Shortcut;
  action.OnAction([&action, &details = *instance] {
    logger.UIAction("Activities.Presenter.Action", DetailsOf(details));
    action.SetIsChecked(!action.IsChecked());  // Its view opens the picker.
  });
  const auto refresh = [&action, &seen = *session](const auto&...) { action.SetIsVisible(isOffered(seen)); };
  action.Listening += session->StateChanged.Subscribe(refresh);
  action.Listening += session->ActivityChanged.Subscribe(refresh);
  action.Listening += session->Users().CollectionChanged.Subscribe(refresh);
  refresh();

  const auto activity = session->GetOrCreateActivity<PresentersActivity>(instance->Id(), true, false);
  action.Listening += activity->ControlLost.Subscribe([&details = *instance](const auto& presenter) {
    if (presenter->Instance().get() != &details) return;
    Safe::Forget("ControlLost",
                 Resolve<IDialogService>()->ShowMessageAsync(Res::Get("Activity.Presenter.ControlLost")));
  });
  action.Listening += instance->Closed.Subscribe(
      [activity, &details = *instance] { activity->StopPresenter(activity->PresenterOf(details), Ending::Wanted); });
  return made;
}

}  // namespace Ivra::ActivitiesPlugin
