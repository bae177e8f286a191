#include "Ivra.ActivitiesPlugin/Presenter/PresenterPicker.h"

#include "Ivra.ActivitiesPlugin/Common/ShownName.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"PresenterActionViewModel"};

}  // namespace

CandidateViewModel::CandidateViewModel(std::shared_ptr<Sdk::IUser> user) : User(std::move(user)) {
  SetName(ShownNameOf(*User));
  SetShortName(User->ShortName());
  SetColor(User->Theme().BaseColor);
}

void PresenterPicker::SetAction(QObject* action) {
  _action = qobject_cast<MenuAction*>(action);
  const auto instance = _action ? _action->Instance() : nullptr;
  const auto session = Resolve<Sdk::IActivitiesService>()->Session();
  if (!instance || !session) return;
  _instance = instance;
  _activity = session->GetOrCreateActivity<PresentersActivity>(instance->Id(), true, false);
  _action->SetIsChecked(false);
  _following += _action->RegisterPropertyChanged(&MenuAction::isCheckedChanged, [this] {
    if (_action->IsChecked() == IsOpen()) return;
    _action->IsChecked() ? open(*currentSession()) : Close();
  });
  _following += _activity->Presenters().CollectionChanged.Subscribe([this](const auto&) { follow(); });
  follow();
  Q_EMIT actionChanged();
}

std::shared_ptr<Sdk::IActivitySession> PresenterPicker::currentSession() {
  return Resolve<Sdk::IActivitiesService>()->Session();
}

void PresenterPicker::follow() {
  const auto instance = _instance.lock();
  const auto presenter = instance ? _activity->PresenterOf(*instance) : nullptr;
  SetShortName(presenter ? presenter->User()->ShortName() : QString());
  SetPresenterName(presenter ? ShownNameOf(*presenter->User()) : QString());
  SetIsPresented(presenter != nullptr);
}

void PresenterPicker::open(const Sdk::IActivitySession& session) {
  if (!IsPresented() && session.Users().Count() == 1) {  // There is no choice.
    _action->SetIsChecked(false);
    return start(session.Users()[0]);
  }
  _people.Follow(session.Users(), [](const auto& user) { return MakeShared<CandidateViewModel>(user); });
  SetIsOpen(true);
}

void PresenterPicker::Close() {
  SetIsOpen(false);
  _people.Dispose();
  if (_action) _action->SetIsChecked(false);
}

void PresenterPicker::Start(CandidateViewModel* candidate) {
  const auto user = candidate->User;
  Close();
  start(user);
}

void PresenterPicker::start(const std::shared_ptr<Sdk::IUser>& user) {
  const auto instance = _instance.lock();
  if (!instance) return;
  logger.UIAction("Activities.Presenter.Start", DetailsOf(*instance));
  const auto work = [activity = _activity, user, instance]() -> Task<> {
    if (!co_await activity->StartPresenterAsync(user, instance))
      throw InvalidOperationException(Res::Get("Activity.NotStarted"));
  };
  Safe::Forget("Activities.Presenter.Start", Resolve<ITaskService>()->CheckAsync(work));
}

void PresenterPicker::Stop() {
  Close();
  const auto instance = _instance.lock();
  if (!instance) return;
  logger.UIAction("Activities.Presenter.Stop", DetailsOf(*instance));
  _activity->StopPresenter(_activity->PresenterOf(*instance), Ending::Wanted);
}

}  // namespace Ivra::ActivitiesPlugin
