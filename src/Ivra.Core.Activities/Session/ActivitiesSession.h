#pragma once
#include "Ivra.Core.Activities/Session/FileResult.h"
#include "Ivra.Core.Activities/Session/HubLine.h"
#include "Ivra.Core.Activities/Session/SessionRecords.h"
#include "Ivra.Core.Activities/Session/User.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"

namespace Ivra::Core::Activities {

/// No address of an audience service is set. The message tells the user where to set one.
class NoServiceException final : public Exception {
 public:
  using Exception::Exception;
};

class ActivitiesSession final : public Sdk::IActivitySession {
 public:
  /// The name and the colours are for the audience. `service` gives the audience service's address, or throws a
  /// `NoServiceException`; it is asked at each start.
  ActivitiesSession(QString name, const Framework::Theme& theme, std::shared_ptr<Framework::HttpClientService> http,
                    std::function<QUrl()> service);

  /// For good, at once and without an event: the project is closing.
  void Close();

  const QString& Name() const override { return _name; }
  /// For all who come from now on: those who are there may be the last customer's.
  void SetName(QString name) { _name = std::move(name); }
  const QString& Id() const override { return _id; }
  const QString& PublicUri() const override { return _publicUri; }
  std::optional<Milliseconds> SessionDuration() const override { return _duration; }
  Sdk::SessionState State() const override { return _state; }
  const std::optional<Sdk::ActivityException>& LastActivityException() const override { return _lastFailure; }
  Task<> Start() override;

  const ObservableCollection<std::shared_ptr<Sdk::IUser>>& Users() const override { return _users; }
  std::shared_ptr<Sdk::IUser> GetOrCreateUser(const QString& id, const QString& name, bool add) override;

  std::shared_ptr<Sdk::ActivityBase> CurrentActivity() const override { return _current; }
  Task<bool> StartActivityAsync(std::shared_ptr<Sdk::ActivityBase> activity) override;
  Task<> StopActivityAsync(std::shared_ptr<Sdk::ActivityBase> activity) override;

  Task<RemoteFile> UploadAsync(std::shared_ptr<Framework::ByteStream> content, std::optional<QString> fileName,
                               QString contentType) override;
  Task<RemoteFile> UploadImageAsync(QImage image, QString fileName, int size, bool asPng) override;
  Task<RemoteFile> GetDownloadUriAsync(QString fileId) override;
  Task<> DeleteFileAsync(QString fileId) override;
  Sdk::SerializedVennicRemoteFile SerializeFile(const RemoteFile& file) const override;
  RemoteFile DeserializeFile(const Sdk::SerializedVennicRemoteFile& record) override;

 private:
  using Activity = std::shared_ptr<Sdk::ActivityBase>;
  enum class People { Stay, Leave };

  // Its life: Session/Life.cpp.
  void onCreated(const NegotiationResponse& granted);
  Task<> greetEverybodyAsync();
  Task<> onReconnectedAsync(NegotiationResponse granted);
  Task<> onClosedAsync(std::exception_ptr failure);
  void onExpired();
  void update(const std::exception_ptr& failure, const QString& text, People people = People::Stay);
  Sdk::ActivityException explain(const std::exception_ptr& failure) const;
  void setState(Sdk::SessionState state);
  void setCurrentActivity(Activity activity);

  // Its people: Session/People.cpp.
  void onHubEvent(const QString& name, const JsonArray& arguments);
  void onArrived(const SessionUser& device);
  void onLeft(const SessionUser& device);
  std::shared_ptr<User> personOf(const QString& id, const QString& name);
  Task<> sendSessionInfoAsync(std::optional<QString> connectionId);

  // What they do: Session/Activities.cpp.
  Activity getOrCreateActivity(const QString& id, std::type_index kind, bool isSameSession, bool hasData,
                               const std::function<Activity()>& make) override;
  void on(const QString& eventName, std::function<void(const QString& sender, const Json& data)> handler) override;
  bool isCurrentActivity(const Sdk::ActivityBase& activity) const override;
  Task<bool> broadcastAllAsync(QString message) override;
  Task<bool> broadcastAllAsync(QString name, Json data) override;
  Task<bool> broadcastToAsync(QString connectionId, QString name, Json data) override;
  Task<bool> callAsync(QString method, JsonArray arguments);
  Task<> invalidateResourcesAsync();

  // What they are shown: Session/Files.cpp.
  Task<std::shared_ptr<FileResult>> askForFileAsync(QString method, FileRequest request, QString failureText);
  Task<RemoteFile> sendAsync(std::shared_ptr<FileResult> place, QByteArray content, QString name, QString contentType);

  QString _name;
  const Framework::ThemeRecord _theme;
  const std::function<QUrl()> _service;
  const std::shared_ptr<HubLine> _line;
  std::stop_source _closing;
  QUrl _address;  // Of the service, since the last start.

  QString _id;
  QString _publicUri;
  std::optional<Milliseconds> _duration;
  Timer _expiry;
  Sdk::SessionState _state = Sdk::SessionState::None;
  std::optional<Sdk::ActivityException> _lastFailure;

  ObservableCollection<std::shared_ptr<Sdk::IUser>> _users;
  QHash<QString, std::weak_ptr<User>> _everKnown;  // By id: activities keep people who have left.

  Activity _current;
  std::vector<Activity> _known;  // Those that were started, by their first start.
  std::map<std::type_index, Activity> _singletons;
  std::map<std::pair<QString, std::type_index>, std::weak_ptr<Sdk::ActivityBase>> _inUse;  // These, and a board's own.
  AsyncLock _switching;  // While one activity gives way to the next.
  QMultiHash<QString, std::function<void(const QString&, const Json&)>> _handlers;  // By event, in lower case.
  Subscriptions _listening;
};

}  // namespace Ivra::Core::Activities
