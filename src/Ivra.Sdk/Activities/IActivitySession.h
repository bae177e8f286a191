#pragma once
#include <optional>
#include <typeindex>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Sdk/Activities/ActivityBase.h"
#include "Ivra.Sdk/Activities/IVennicRemoteFile.h"

class QImage;

namespace Ivra::Framework {
class ByteStream;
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

/// What a device in the audience sent.
template <class T>
struct HubMessage {
  QString UserId;
  T Data;
};

/// The meeting of the open project with its audience. It lives as long as the project is open, and tells of its changes
/// on the home thread. Whatever fails in it is also told by `LastActivityException` and the state `Error`.
class IActivitySession : public std::enable_shared_from_this<IActivitySession> {
 public:
  virtual ~IActivitySession() = default;

  // What it is.
  virtual const QString& Name() const = 0;
  /// The id by which the service and stored activities know the session; empty until the session has come about.
  virtual const QString& Id() const = 0;
  /// The link by which people join; empty while the session has none.
  virtual const QString& PublicUri() const = 0;
  /// How long the session may last; empty where the service sets no limit.
  virtual std::optional<Milliseconds> SessionDuration() const = 0;
  virtual SessionState State() const = 0;
  virtual const std::optional<ActivityException>& LastActivityException() const = 0;
  Event<> StateChanged;

  /// Begins a session: its state becomes `Creating`, and then `Created` or `Error`. Never fails.
  virtual Task<> Start() = 0;

  // Who takes part.
  /// The people who take part, in the order of their coming.
  virtual const ObservableCollection<std::shared_ptr<IUser>>& Users() const = 0;
  /// Finds somebody by id, in any letter case. With `add` a name will do too, and somebody new is listed in `Users`.
  virtual std::shared_ptr<IUser> GetOrCreateUser(const QString& id, const QString& name, bool add) = 0;

  // What they do. One activity runs at a time.
  /// The activity that is starting, runs or has failed last; or null.
  virtual std::shared_ptr<ActivityBase> CurrentActivity() const = 0;
  Event<> ActivityChanged;

  /// The activity of that id that was started or that somebody has, else a new one. `isSameSession` is false for data
  /// of an earlier session.
  template <std::derived_from<ActivityBase> Activity>
  std::shared_ptr<Activity> GetOrCreateActivity(const QString& id, bool isSameSession, bool hasData) {
    const auto make = [&] { return MakeShared<Activity>(shared_from_this(), id); };
    return std::static_pointer_cast<Activity>(getOrCreateActivity(id, typeid(Activity), isSameSession, hasData, make));
  }
  /// Starts this activity in place of the one that runs. Gives whether the audience has been told of it. Only while the
  /// session is `Created`.
  virtual Task<bool> StartActivityAsync(std::shared_ptr<ActivityBase> activity) = 0;
  virtual Task<> StopActivityAsync(std::shared_ptr<ActivityBase> activity) = 0;

  /// For `MapEvents`: serves until any activity stops or fails. What no `HubMessage<T>` can be read from is dropped.
  template <class T>
  void On(const QString& eventName, std::function<void(const HubMessage<T>&)> handler) {
    on(eventName, [handler = std::move(handler)](const QString& sender, const Json& data) {
      handler({sender, FromJson<T>(data)});
    });
  }

  // Each gives the service's answer, and does nothing for an activity that is not the current one.
  Task<bool> BroadcastAllAsync(const ActivityBase& activity, const QString& message) {
    return isCurrentActivity(activity) ? broadcastAllAsync(message) : TaskFromResult(false);
  }
  template <class T>
  Task<bool> BroadcastAllAsync(const ActivityBase& activity, const QString& name, const T& data) {
    return isCurrentActivity(activity) ? broadcastAllAsync(name, ToJson(data, AudienceFormat)) : TaskFromResult(false);
  }
  template <class T>
  Task<bool> BroadcastToAsync(const ActivityBase& activity, const IUser& user, const QString& name, const T& data) {
    return isCurrentActivity(activity) ? broadcastToAsync(user.ConnectionId(), name, ToJson(data, AudienceFormat))
                                       : TaskFromResult(false);
  }

  // What they are shown. These give null where the service did not answer.
  using RemoteFile = std::shared_ptr<IVennicRemoteFile>;
  /// Sends the stream's content, from its position on. Without a type it is sent as "application/octet", without a name
  /// as "kova-file".
  virtual Task<RemoteFile> UploadAsync(std::shared_ptr<Framework::ByteStream> content, std::optional<QString> fileName,
                                       QString contentType) = 0;
  /// Sends the picture as a PNG or a JPEG whose longer side has `size` pixels.
  virtual Task<RemoteFile> UploadImageAsync(QImage image, QString fileName, int size, bool asPng) = 0;
  virtual Task<RemoteFile> GetDownloadUriAsync(QString fileId) = 0;
  /// Deletes the file from the service. Fails where the service does not do it.
  virtual Task<> DeleteFileAsync(QString fileId) = 0;
  /// What is stored of the file; empty if it is no file of the service.
  virtual SerializedVennicRemoteFile SerializeFile(const RemoteFile& file) const = 0;
  virtual RemoteFile DeserializeFile(const SerializedVennicRemoteFile& record) = 0;

 private:
  virtual std::shared_ptr<ActivityBase> getOrCreateActivity(
      const QString& id, std::type_index kind, bool isSameSession, bool hasData,
      const std::function<std::shared_ptr<ActivityBase>()>& make) = 0;
  virtual void on(const QString& eventName, std::function<void(const QString& sender, const Json& data)> handler) = 0;
  virtual bool isCurrentActivity(const ActivityBase& activity) const = 0;
  virtual Task<bool> broadcastAllAsync(QString message) = 0;
  virtual Task<bool> broadcastAllAsync(QString name, Json data) = 0;
  virtual Task<bool> broadcastToAsync(QString connectionId, QString name, Json data) = 0;
};

}  // namespace Ivra::Sdk
