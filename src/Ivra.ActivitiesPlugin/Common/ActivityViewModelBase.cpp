#include "Ivra.ActivitiesPlugin/Common/ActivityViewModelBase.h"

#include "Ivra.ActivitiesPlugin/Common/Readable.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::ActivitiesPlugin {
namespace {

using Sdk::ActivityState, Sdk::SessionState;

/// How long changes are gathered. Shorter than the time between two backups, which look for changes in the data.
constexpr Milliseconds SavingDelay = 1s;

bool isStartedOrPaused(const Sdk::ActivityBase& activity) {
  return activity.State() == ActivityState::Started || activity.State() == ActivityState::Stopped;
}

}  // namespace

bool ActivityViewModelBase::prepare() {
  const auto project = Instance().Project();
  if (project) {
    Instance().Item()->SetTheme(project->Theme());
    SetTheme(project->Theme());
  }
  SetTag(Instance().Item()->ExtensionInfo().ItemTypeName);
  SetActivityName(Instance().Data().GetValue(ItemDataKeys::ActivityName, ""));
  if (ActivityName().isEmpty()) {
    SetActivityName(Res::Get(Tag() + ".Title"));
    if (!Instance().RenderOnly()) Instance().Data().ChangeValue(ItemDataKeys::ActivityName, ActivityName());
  }
  if (const auto service = TryResolve<Sdk::IActivitiesService>()) _activitySession = service->Session();
  return _activitySession != nullptr;
}

/// Also without an id in the data, as before the first result.
bool ActivityViewModelBase::isOfThisSession() const {
  const auto stored = Instance().Data().TryGetValue<QString>(ActivityDataKeys::SessionId);
  return !stored || stored->compare(_activitySession->Id(), Qt::CaseInsensitive) == 0;
}

void ActivityViewModelBase::attachTo(std::shared_ptr<Sdk::ActivityBase> activity) {
  _activity = std::move(activity);
  if (!Instance().RenderOnly()) _activity->IsAbandoned = false;
  if (!_activity->Users().IsEmpty()) return;  // Those who have left since must not come back.
  const Json users = Instance().Data().GetValue<Json>(ActivityDataKeys::Users);
  _activity->LoadUsers(ReadableOf<Sdk::SerializedUser>::Read(users).value());
}

void ActivityViewModelBase::Follow() {
  // Closing the board would have said otherwise: its project was closed, and opened anew.
  const bool hasRun = Instance().Data().GetValue(ActivityDataKeys::Running, false) && _activity->StartTime().isValid();
  Listening += _activitySession->StateChanged.Subscribe([this] { followSession(); });
  Listening += _activity->StateChanged.Subscribe([this] { followActivity(); });
  followSession();
  followActivity();
  if (_activity->State() == ActivityState::Disabled || Instance().RenderOnly()) return;
  ensureStateAction();
  // People may have gone on until they heard that its board was closed. A project that was opened anew has no changes.
  const auto project = Instance().Project();
  if (_activity->StartTime().isValid() && project && project->ModifiedSinceLastSave()) SaveSoon();
  if (hasRun && IsSessionAlive()) Safe::Forget("Go on", startAsync());
}

void ActivityViewModelBase::followSession() {
  SetIsSessionAlive(_activitySession->State() == SessionState::Created);
  followActivity();
}

void ActivityViewModelBase::followActivity() {
  const auto& failure = _activitySession->LastActivityException();
  const bool hasFailed = _activity->State() == ActivityState::Error;
  SetErrorGlyph(!hasFailed ? QString() : failure && !failure->Glyph.isEmpty() ? failure->Glyph : Glyphs::ActivityError);
  SetErrorLabel(!hasFailed                               ? QString()
                : failure && !failure->Message.isEmpty() ? failure->Message
                                                         : Res::Get("Session.Error"));
  SetCurrentPhase(static_cast<Phase>(_activity->State()));
}

bool ActivityViewModelBase::IsCurrentActivity() const {
  const auto current = _activitySession->CurrentActivity();
  return current && current->Id().compare(_activity->Id(), Qt::CaseInsensitive) == 0;
}

// Its name.

void ActivityViewModelBase::Rename(const QString& name) {
  SetActivityName(name);
  if (name.isEmpty())
    Instance().Data().Remove(ItemDataKeys::ActivityName);
  else
    Instance().Data().ChangeValue(ItemDataKeys::ActivityName, name);
}

void ActivityViewModelBase::EndRenaming() {
  if (!ActivityName().isEmpty()) return;
  const QString own = Instance().Item()->Name();
  Rename(own.isEmpty() ? Res::Get(Tag() + ".Title") : own);
}

// Its life.

RelayCommand* ActivityViewModelBase::StartActivityCommand() {
  return GetCheckCommand(
      "Start", [this] { return startAsync(); },
      {.CanExecute = [this] { return IsSessionAlive(); }, .Details = [this] { return DetailsOf(Instance()); }});
}

Task<> ActivityViewModelBase::startAsync() {
  const auto self = SharedFrom(this);
  // Where the session has failed, the board itself says so.
  if (!co_await _activity->StartAsync() && IsSessionAlive())
    throw InvalidOperationException(Res::Get("Activity.NotStarted"));
}

/// The shortcut that pauses the activity and lets it go on.
void ActivityViewModelBase::ensureStateAction() {
  const auto ensured = Instance().EnsureAction("activityState", [](MenuAction& action) {
    action.DefaultLocation = ActionLocation::Shortcut;
    action.SetIsVisible(false);
  });
  MenuAction& action = *ensured;
  const auto refresh = [this, &action] {
    const bool runs = _activity->State() == ActivityState::Started;
    action.SetIcon(runs ? Glyphs::StopActivity : Glyphs::Play);
    action.SetLabel(Res::Get(runs ? "Activity.Pause" : "Activity.Resume"));
    action.SetIsVisible(IsSessionAlive() && isStartedOrPaused(*_activity));
  };
  action.OnAction([this] {
    const auto self = SharedFrom(this);
    ClassLogger().UIAction("Activity." + Tag() + ".Play", DetailsOf(Instance()));
    return _activity->State() == ActivityState::Started ? _activity->StopAsync()
           : IsSessionAlive()                           ? startAsync()
                                                        : CompletedTask();
  });
  Listening += _activitySession->StateChanged.Subscribe(refresh);
  Listening += _activitySession->ActivityChanged.Subscribe([this, refresh] {
    Instance().Data().ChangeValue(ActivityDataKeys::Running, IsCurrentActivity());
    refresh();
  });
  Listening += _activity->StateChanged.Subscribe([this, refresh] {
    Instance().Data().ChangeValue(ActivityDataKeys::Running, IsCurrentActivity());
    refresh();
  });
  refresh();
}

void ActivityViewModelBase::OnCleanup() {
  if (!_activity || Instance().RenderOnly()) return;
  StoreGatheredData();
  Instance().Data().ChangeValue(ActivityDataKeys::Running, false);
  _activity->IsAbandoned = true;
  if (_activity->State() != ActivityState::Started) return;
  Safe::Check([activity = _activity] { return activity->StopAsync(); }, "Failed to stop running activity")
      .RunAndForget();
}

// Its results.

void ActivityViewModelBase::SaveSoon() {
  if (Instance().RenderOnly()) return;
  _hasGathered = true;
  if (!_saving.IsRunning()) _saving.Start(SavingDelay, [this] { StoreGatheredData(); });
}

void ActivityViewModelBase::StoreGatheredData() {
  if (!std::exchange(_hasGathered, false)) return;
  _saving.Stop();
  MetadataContainer& data = Instance().Data();
  data.Remove(ActivityDataKeys::Data);  // Setting an object would only add to it.
  data.Remove(ActivityDataKeys::Users);
  const Json results = Results();
  if (results.IsNull()) return data.Remove(ActivityDataKeys::SessionId);

  std::vector<Sdk::SerializedUser> users;
  for (const auto& user : _activity->Users()) users.push_back({user->Id(), user->Name()});
  data.SetValue(ActivityDataKeys::Data, results);
  data.SetValue(ActivityDataKeys::Users, users);
  data.SetValue(ActivityDataKeys::SessionId, _activitySession->Id());
}

}  // namespace Ivra::ActivitiesPlugin
