#pragma once
#include <QDateTime>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Sdk/Activities/IUser.h"

namespace Ivra::Sdk {

class IActivitySession;

/// The numbers are stored, and never change.
enum class ActivityState {
  Created,
  Starting,
  Started,
  Stopped,
  Disabled,  ///< It belongs to an earlier session: its results are shown, but it takes no part in this one.
  Error,
};

/// How stored data names somebody who took part.
struct SerializedUser {
  QString UserId;
  QString UserName;

  bool operator==(const SerializedUser&) const = default;

  static void Fields(auto& field, auto& self) {
    field("UserId", self.UserId);
    field("UserName", self.UserName);
  }
};

/// How records travel to the audience. Their fields are named in camel case.
inline constexpr JsonOptions AudienceFormat{.Omit = JsonOmit::Nulls};

/// Something that the audience takes part in. A kind derives from this, and is made by the session's
/// `GetOrCreateActivity`. It never talks to the audience but through the session.
class ActivityBase : public std::enable_shared_from_this<ActivityBase> {
 public:
  /// `id` is that of the board's item instance that shows it.
  ActivityBase(const std::shared_ptr<IActivitySession>& session, QString id);
  virtual ~ActivityBase() = default;

  const QString& Id() const { return _id; }
  /// Of its kind, as the audience's devices know it.
  virtual QString Name() const = 0;
  /// One serves all its items in the project.
  virtual bool IsSingleton() const { return false; }
  /// For the log: "Vote(17)".
  QString ToString() const { return Name() + '(' + _id + ')'; }

  ActivityState State() const { return _state; }
  /// When it last began to run.
  const QDateTime& StartTime() const { return _startTime; }
  /// Those who took part, also after they have left.
  const ObservableCollection<std::shared_ptr<IUser>>& Users() const { return _users; }
  Event<> StateChanged;

  /// Tells whether the audience has been told. What runs already is stopped first.
  Task<bool> StartAsync();
  Task<> StopAsync();
  /// Its board is gone: if it is just starting, it stops once it has started.
  bool IsAbandoned = false;

  /// Who sent a contribution: they are added if need be.
  std::shared_ptr<IUser> AddOrRetrieveUser(const QString& userId);
  /// From stored data: they keep their ids and names, and don't join the session, which they may have left.
  void LoadUsers(const std::vector<SerializedUser>& users);
  void RemoveUser(const std::shared_ptr<IUser>& user) { _users.Remove(user); }

  // For the session.

  void SetState(ActivityState state);
  /// What the audience is told when it starts, and whoever joins later.
  Task<Json> GetActivityArgsAsync();
  /// Subscribes to what the audience sends, with the session's `On`.
  virtual void MapEvents() = 0;
  /// Forgets what only matters while it runs.
  virtual void Clear() {}
  /// The line was down: whatever expires on the service may need renewing.
  virtual Task<> InvalidateResourcesAsync() { return CompletedTask(); }

 protected:
  /// Null once the project is closed.
  std::shared_ptr<IActivitySession> Session() const { return _session.lock(); }

  /// Its arguments, in the `AudienceFormat`.
  virtual Json Data() const { return {}; }
  virtual Task<> EnsureDataUpToDateAsync() { return CompletedTask(); }

  // They run before `StateChanged` is raised.
  virtual void OnActivityStarted() {}
  virtual void OnActivityStopped() {}
  virtual void OnActivityError() {}

 private:
  std::shared_ptr<IUser> add(const QString& id, const QString& name, bool lists);

  const std::weak_ptr<IActivitySession> _session;
  const QString _id;
  ActivityState _state = ActivityState::Created;
  QDateTime _startTime;
  ObservableCollection<std::shared_ptr<IUser>> _users;
};

constexpr auto NamesOf(ActivityState) {
  using enum ActivityState;
  return EnumNames<ActivityState>({{Created, "Created"},
                                   {Starting, "Starting"},
                                   {Started, "Started"},
                                   {Stopped, "Stopped"},
                                   {Disabled, "Disabled"},
                                   {Error, "Error"}});
}

}  // namespace Ivra::Sdk
