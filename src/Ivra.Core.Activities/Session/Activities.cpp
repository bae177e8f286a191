// What the audience takes part in: one activity at a time.
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core::Activities {
namespace {

using Sdk::ActivityState, Sdk::SessionState;

constexpr Logger logger{"ActivitiesSession"};

bool isSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

/// A record travels as one text, and none as an empty one.
QString textOf(const Json& data) { return data.IsNull() ? QString("") : PrintJsonText(data); }

}  // namespace

ActivitiesSession::Activity ActivitiesSession::getOrCreateActivity(const QString& id, std::type_index kind,
                                                                   bool isSameSession, bool hasData,
                                                                   const std::function<Activity()>& make) {
  std::weak_ptr<Sdk::ActivityBase>& known = _inUse[{id, kind}];
  if (const Activity activity = known.lock()) return activity;
  if (const auto single = _singletons.find(kind); single != _singletons.end()) return single->second;

  const Activity activity = make();
  known = activity;
  activity->SetState(!isSameSession ? ActivityState::Disabled
                     : hasData      ? ActivityState::Stopped
                                    : ActivityState::Created);
  if (activity->IsSingleton()) _singletons[kind] = activity;
  return activity;
}

Task<bool> ActivitiesSession::StartActivityAsync(Activity activity) {
  const auto self = SharedFrom(this);
  if (_state != SessionState::Created) co_return false;
  const auto hold = co_await _switching.LockAsync(_closing.get_token());
  logger.Info(Format("Preparing activity {0} to start...", activity->ToString()));
  if (const Activity previous = std::exchange(_current, nullptr)) co_await previous->StopAsync();
  if (_state != SessionState::Created) co_return false;
  if (std::ranges::none_of(_known, [&](const Activity& each) { return isSame(each->Id(), activity->Id()); }))
    _known.push_back(activity);

  const ActivityState before = activity->State();
  setCurrentActivity(activity);
  logger.Info("Starting activity " + activity->ToString());
  activity->SetState(ActivityState::Starting);
  const auto asking = activity->GetActivityArgsAsync();
  if (const std::exception_ptr failure = co_await FailureOf(asking)) {
    update(failure, "Failed to start activity " + activity->ToString());
    co_return false;
  }
  activity->MapEvents();  // Before anybody is told: the quickest answer at once.
  const ActivityInfo info{activity->Name(), asking.Result()};
  const bool isTold = co_await broadcastAllAsync("StartActivity", ToJson(info, Sdk::AudienceFormat));
  if (isTold && activity->State() == ActivityState::Starting) {
    logger.Info(Format("Activity {0} started", activity->ToString()));
    activity->SetState(ActivityState::Started);
    co_return true;
  }
  logger.Warn("Failed to start activity " + activity->ToString());
  if (!isCurrentActivity(*activity)) co_return false;
  _handlers.clear();
  if (activity->State() == ActivityState::Starting) {
    activity->SetState(before);  // Nobody has been told: it can be tried again.
    setCurrentActivity(nullptr);
  }
  co_return false;
}

Task<> ActivitiesSession::StopActivityAsync(Activity activity) {
  const auto self = SharedFrom(this);
  if (_state != SessionState::Created || !activity) co_return;
  const auto hold = co_await _switching.LockAsync(_closing.get_token());
  logger.Info("Stopping activity " + activity->ToString());
  activity->SetState(ActivityState::Stopped);
  const Task<bool> telling = broadcastAllAsync("StopActivity");
  // What people did until they were told comes before the hub's answer. After a cut of the network, so does what they
  // did long after: a result that was read out must not change any more.
  co_await FailureOf(WithTimeout(telling, 2s, {}));
  _handlers.clear();
  const bool isTold = co_await telling;
  if (_closing.stop_requested()) co_return;  // The audience hears of the session's end instead.
  if (!isTold)
    logger.Warn("Failed to stop activity " + activity->ToString());
  else if (_current == activity)
    setCurrentActivity(nullptr);
}

void ActivitiesSession::on(const QString& eventName,
                           std::function<void(const QString& sender, const Json& data)> handler) {
  _handlers.insert(eventName.toLower(), std::move(handler));
}

Task<> ActivitiesSession::invalidateResourcesAsync() {
  const auto self = SharedFrom(this);
  for (const Activity& activity : std::vector(_known)) co_await activity->InvalidateResourcesAsync();
}

// Broadcasts.

bool ActivitiesSession::isCurrentActivity(const Sdk::ActivityBase& activity) const {
  return _current && isSame(_current->Id(), activity.Id());
}

Task<bool> ActivitiesSession::broadcastAllAsync(QString message) { return callAsync("BroadcastAll", {message}); }

Task<bool> ActivitiesSession::broadcastAllAsync(QString name, Json data) {
  return callAsync("BroadcastDataAll", {name, textOf(data)});
}

Task<bool> ActivitiesSession::broadcastToAsync(QString connectionId, QString name, Json data) {
  return callAsync("BroadcastDataTo", {connectionId, name, textOf(data)});
}

/// A failure is recorded, and counts as a no.
Task<bool> ActivitiesSession::callAsync(QString method, JsonArray arguments) {
  const auto self = SharedFrom(this);
  const Task<Json> call = _line->InvokeAsync(method, std::move(arguments));
  const std::exception_ptr failure = co_await FailureOf(call);
  update(failure, "Failed to call " + method);
  co_return !failure && TryFromJson<bool>(call.Result()).value_or(false);
}

}  // namespace Ivra::Core::Activities
