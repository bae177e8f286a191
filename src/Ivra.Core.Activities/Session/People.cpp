// Who comes and goes.
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core::Activities {
namespace {

constexpr Logger logger{"ActivitiesSession"};

bool isSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}  // namespace

void ActivitiesSession::onHubEvent(const QString& name, const JsonArray& arguments) {
  const Json& content = arguments.isEmpty() ? Json() : arguments.first();
  try {
    if (isSame(name, "sessionUser")) return onArrived(FromJson<SessionUser>(content));
    if (isSame(name, "sessionUsersChanged")) {
      const auto change = FromJson<SessionUsersChangedEventArgs>(content);
      if (change.NewUser) onArrived(*change.NewUser);
      if (change.OldUser) onLeft(*change.OldUser);
      return;
    }
    const auto handlers = _handlers.values(name.toLower());
    if (handlers.isEmpty()) return;
    const JsonObject message = Framework::ParseJsonObject(FromJson<QString>(content));
    const QString sender = FromJson<QString>(message["userId"]);
    if (sender.isEmpty() || message["data"].IsNull()) throw JsonException("It has no sender or no content.");
    for (const auto& handler : handlers) handler(sender, message["data"]);
  } catch (const Exception&) {  // Anybody can send anything: it must not end what the others do.
    logger.Warn("Failed to read data from Hub: " + name, std::current_exception());
  }
}

void ActivitiesSession::onArrived(const SessionUser& device) {
  if (device.UserId.isEmpty() || device.ConnectionId.isEmpty()) throw JsonException("A device has no name.");
  const auto listed = std::ranges::find(_users, device.UserId, [](const auto& user) { return user->Id(); });
  const bool isListed = listed != _users.end();
  if (isListed && (*listed)->ConnectionId() == device.ConnectionId) return;  // It says so once more.
  if (isListed && !(*listed)->ConnectionId().isEmpty()) {
    logger.Info(Format("Closing new connection id for {0} : {1}. A connection already exists.", device.UserId,
                       device.ConnectionId));
    return Safe::Forget("onNewUserArrived", _line->InvokeAsync("CloseConnection", {device.ConnectionId}));
  }

  logger.Debug(Format("New user {0}", device.UserId));
  const auto person = personOf(device.UserId, device.UserName);
  person->Connect(device.UserName, device.ConnectionId);
  if (isListed)
    _users.Replace(listed - _users.begin(), person);
  else
    _users.Add(person);
  Safe::Forget("onNewUserArrived", sendSessionInfoAsync(device.ConnectionId));
}

void ActivitiesSession::onLeft(const SessionUser& device) {
  const auto listed = std::ranges::find_if(_users, [&](const auto& user) {
    return isSame(user->Id(), device.UserId) && isSame(user->ConnectionId(), device.ConnectionId);
  });
  if (listed == _users.end()) return;
  logger.Debug(Format("Removing user {0}, connectionId {1}", device.UserId, device.ConnectionId));
  _users.RemoveAt(listed - _users.begin());
}

std::shared_ptr<User> ActivitiesSession::personOf(const QString& id, const QString& name) {
  std::weak_ptr<User>& known = _everKnown[id];
  auto person = known.lock();
  if (!person) known = person = std::make_shared<User>(name, id);
  return person;
}

std::shared_ptr<Sdk::IUser> ActivitiesSession::GetOrCreateUser(const QString& id, const QString& name, bool add) {
  for (const auto& user : _users)
    if (isSame(user->Id(), id)) return user;
  if (add && !name.isEmpty())  // Their browser may have forgotten who they are.
    for (const auto& user : _users)
      if (isSame(user->Name(), name)) return user;
  const auto person = personOf(id, name);
  if (!add) return person;
  // They have left, and this came late: their return is no second device.
  person->Connect({}, {});
  _users.Add(person);
  return person;
}

/// To one device, or to all.
Task<> ActivitiesSession::sendSessionInfoAsync(std::optional<QString> connectionId) {
  const auto self = SharedFrom(this);
  SessionInfo info;
  info.Name = _name;
  info.Id = _id;
  info.Theme = _theme;
  info.AdminConnectionId = _line->ConnectionId();
  if (const Activity activity = _current) {
    const auto asking = activity->GetActivityArgsAsync();
    if (const std::exception_ptr failure = co_await FailureOf(asking))
      co_return update(failure, "Failed to broadcast data to new user " + connectionId.value_or(QString()));
    info.Activity = activity->Name();
    info.Args = asking.Result();
  }
  const Json content = ToJson(info, Sdk::AudienceFormat);
  if (connectionId)
    co_await broadcastToAsync(*connectionId, "SessionInfo", content);
  else
    co_await broadcastAllAsync("SessionInfo", content);
}

}  // namespace Ivra::Core::Activities
