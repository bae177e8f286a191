#include "Ivra.Sdk/Activities/ActivityBase.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"

namespace Ivra::Sdk {

ActivityBase::ActivityBase(const std::shared_ptr<IActivitySession>& session, QString id)
    : _session(session), _id(std::move(id)) {}

void ActivityBase::SetState(ActivityState state) {
  if (_state == state) return;
  _state = state;
  const QByteArray source = Name().toUtf8() + "Activity";
  Logger(source.constData()).Debug(QString("State change to %1 [%2]").arg(NameOf(state), ToString()));
  if (state == ActivityState::Started) {
    _startTime = Clock::Current().Now();
    OnActivityStarted();
  }
  if (state == ActivityState::Stopped) OnActivityStopped();
  if (state == ActivityState::Error) OnActivityError();
  StateChanged.Raise();
  if (_state == ActivityState::Started && IsAbandoned)  // Not from here, where the session is still starting it.
    PostHome([weak = weak_from_this()] {
      const auto self = weak.lock();
      if (self && self->IsAbandoned)
        Safe::Run("Stop an activity that nobody sees", [self] { return self->StopAsync(); });
    });
}

Task<bool> ActivityBase::StartAsync() {
  const auto session = Session();
  return session ? session->StartActivityAsync(shared_from_this()) : TaskFromResult(false);
}

Task<> ActivityBase::StopAsync() {
  const auto self = shared_from_this();
  const auto session = Session();
  if (session && _state == ActivityState::Started) co_await session->StopActivityAsync(self);
  Clear();
}

Task<Json> ActivityBase::GetActivityArgsAsync() {
  const auto self = shared_from_this();
  co_await EnsureDataUpToDateAsync();
  co_return Data();
}

std::shared_ptr<IUser> ActivityBase::AddOrRetrieveUser(const QString& userId) {
  for (const auto& user : _users)
    if (user->Id().compare(userId, Qt::CaseInsensitive) == 0) return user;
  return add(userId, {}, _state != ActivityState::Disabled);
}

void ActivityBase::LoadUsers(const std::vector<SerializedUser>& users) {
  for (const SerializedUser& user : users) add(user.UserId, user.UserName, /*lists=*/false);
}

std::shared_ptr<IUser> ActivityBase::add(const QString& id, const QString& name, bool lists) {
  const auto session = Session();
  if (!session || id.isEmpty()) return nullptr;
  const auto user = session->GetOrCreateUser(id, name, lists);
  if (!_users.Contains(user)) _users.Add(user);
  return user;
}

}  // namespace Ivra::Sdk
