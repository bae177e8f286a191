// From the start of a session, through its cuts, to its end.
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core::Activities {
namespace {

using Sdk::ActivityExceptionType, Sdk::ActivityState, Sdk::SessionState;

constexpr Logger logger{"ActivitiesSession"};

}  // namespace

ActivitiesSession::ActivitiesSession(QString name, const Framework::Theme& theme,
                                     std::shared_ptr<Framework::HttpClientService> http, std::function<QUrl()> service)
    : _name(std::move(name)),
      _theme{theme},
      _service(std::move(service)),
      _line(std::make_shared<HubLine>(std::move(http))) {
  _listening += _line->Received.Subscribe([this](const auto& name, const auto& values) { onHubEvent(name, values); });
  _listening += _line->Reconnecting.Subscribe([this](const std::exception_ptr& failure) {
    update(failure, "Hub reconnecting due to exception", People::Leave);
  });
  _listening += _line->Reconnected.Subscribe([this](const NegotiationResponse& granted) {
    Safe::Run("onHubReconnected", [=, this] { return onReconnectedAsync(granted); });
  });
  _listening += _line->Closed.Subscribe([this](const std::exception_ptr& failure) {
    Safe::Run("onHubConnectionClosed", [=, this] { return onClosedAsync(failure); });
  });
}

Task<> ActivitiesSession::Start() {
  const auto self = SharedFrom(this);
  const std::stop_token closing = _closing.get_token();
  if (closing.stop_requested() || _state == SessionState::Creating) co_return;
  setState(SessionState::Creating);
  const auto starting = InvokeAsync([this] {
    _address = _service();
    return _line->StartHubConnectionAsync(_address, _name);
  });
  const std::exception_ptr failure = co_await FailureOf(starting);
  if (closing.stop_requested()) co_return;
  if (failure) co_return update(failure, "Failed to start connection on service");
  onCreated(starting.Result());
  co_await greetEverybodyAsync();
}

void ActivitiesSession::onCreated(const NegotiationResponse& granted) {
  _id = granted.SessionName;
  _publicUri = granted.AppUrl;
  if (granted.SessionDuration) {
    _duration = granted.SessionDuration;
    _expiry.Start(*_duration, [this] { onExpired(); });
  }
  // What a cut has paused is for the presenter to resume.
  if (_current && _current->State() == ActivityState::Error) {
    _current->SetState(ActivityState::Stopped);
    setCurrentActivity(nullptr);
  }
  setState(SessionState::Created);
}

/// Some may be there already: those who stayed through a cut, and those who came before us.
Task<> ActivitiesSession::greetEverybodyAsync() {
  const auto self = SharedFrom(this);
  co_await sendSessionInfoAsync({});
  co_await broadcastAllAsync("whoareyou");
}

Task<> ActivitiesSession::onReconnectedAsync(NegotiationResponse granted) {
  const auto self = SharedFrom(this);
  logger.Info("Hub reconnected with id " + _line->ConnectionId());
  const std::exception_ptr failure = co_await FailureOf(invalidateResourcesAsync());
  if (_closing.stop_requested()) co_return;
  if (failure) co_return update(failure, "Failed to invalidate all session ressources.");
  onCreated(granted);
  co_await greetEverybodyAsync();
}

Task<> ActivitiesSession::onClosedAsync(std::exception_ptr failure) {
  update(failure, "Hub connection closed due to exception", People::Leave);
  return invalidateResourcesAsync();
}

/// The phones are not told: they know the session's time.
void ActivitiesSession::onExpired() {
  logger.Info("The session has expired.");
  _line->StopHubConnection();
  _handlers.clear();
  if (const Activity activity = _current) {
    activity->SetState(ActivityState::Stopped);
    activity->Clear();
    setCurrentActivity(nullptr);
  }
  _users.Clear();
  setState(SessionState::Expired);
}

void ActivitiesSession::Close() {
  _closing.request_stop();
  _listening.Clear();
  _line->StopHubConnection();
  _expiry.Stop();
  StateChanged.Cleanup();
  ActivityChanged.Cleanup();
  _id.clear();
  _publicUri.clear();
  _state = SessionState::None;
  _lastFailure.reset();
  _users.Clear();
  _everKnown.clear();
  _handlers.clear();
  _current.reset();
  _known.clear();
  _singletons.clear();
}

void ActivitiesSession::update(const std::exception_ptr& failure, const QString& text, People people) {
  if (!failure || IsCancellation(failure) || _closing.stop_requested()) return;
  if (_lastFailure && _lastFailure->Exception == failure) return;  // All calls that were open fail of one cut.
  logger.Error(text, failure);
  _lastFailure = explain(failure);
  if (_current && _current->State() != ActivityState::Disabled) {
    _handlers.clear();
    _current->SetState(ActivityState::Error);
  }
  if (people == People::Leave) _users.Clear();
  if (_state == SessionState::Error)
    StateChanged.Raise();  // The reason is another.
  else if (_state != SessionState::Expired)
    setState(SessionState::Error);
}

Sdk::ActivityException ActivitiesSession::explain(const std::exception_ptr& failure) const {
  using enum ActivityExceptionType;
  if (Framework::Is<NoServiceException>(failure))
    return {NegotiateError, Glyphs::NoAudienceService, MessageOf(failure), nullptr};
  if (Framework::Is<SignalRException>(failure)) {
    const QString address = NegotiateUriOf(_address).toString(QUrl::RemoveUserInfo);
    return {NegotiateError, Glyphs::NoAudienceService, Res::Format("Activities.Session.NegotiateError", address),
            failure};
  }
  if (Framework::Is<HubException>(failure) || Framework::Is<TimeoutException>(failure))
    return {NoInternet, Glyphs::NoInternet, Res::Get("Activities.Session.NoInternet"), failure};
  return {ServerError, Glyphs::ServerError, Res::Get("Activities.Session.ServerError"), failure};
}

void ActivitiesSession::setState(SessionState state) {
  if (std::exchange(_state, state) != state) StateChanged.Raise();
}

void ActivitiesSession::setCurrentActivity(Activity activity) {
  _current = std::move(activity);
  ActivityChanged.Raise();
}

}  // namespace Ivra::Core::Activities
