#pragma once
#include <QString>
#include <optional>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Framework/Core/Colors/Theme.h"

namespace Ivra::Core {
class MenuAction;
}

namespace Ivra::Sdk {

enum class SessionState { None, Creating, Created, Error, Removed, Expired };
/// `None` is no failure to show: the session has just not come about.
enum class ActivityExceptionType { NoInternet, ServerError, NegotiateError, None };

struct ActivityException {
  ActivityExceptionType Type = ActivityExceptionType::ServerError;
  /// For the user; each may be empty.
  QString Glyph;
  QString Message;
  /// The technical cause, or null.
  std::exception_ptr Exception;
};

/// Somebody in the audience. Their names are whatever they typed.
class IUser {
 public:
  virtual ~IUser() = default;

  virtual QString Id() const = 0;
  virtual QString Name() const = 0;
  /// Their initials.
  virtual QString ShortName() const = 0;
  virtual Framework::Theme Theme() const = 0;
};

/// The meeting of the open project with its audience. It tells of its changes on the home thread.
class IActivitySession {
 public:
  virtual ~IActivitySession() = default;

  virtual SessionState State() const = 0;
  /// The link by which people join; empty while there is none.
  virtual QString PublicUri() const = 0;
  virtual std::optional<ActivityException> LastActivityException() const = 0;
  virtual const ObservableCollection<std::shared_ptr<IUser>>& Users() const = 0;

  /// Leads to `Creating`, and then to `Created` or `Error`.
  virtual void Start() = 0;

  Event<> StateChanged;
};

class IActivitiesService {
 public:
  virtual ~IActivitiesService() = default;

  /// Null while no project is open.
  virtual std::shared_ptr<IActivitySession> Session() const = 0;
  /// What the activity plug-ins offer the presenter, in their order; always the same ones.
  virtual std::vector<std::shared_ptr<Core::MenuAction>> GetOrCreateDashboardActions() = 0;
};

}  // namespace Ivra::Sdk
