#pragma once
#include "Ivra.BasePlugin/Miracast/MiracastSession.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::BasePlugin {

/// Ties one transmitter to the board item that shows it.
struct MiracastSessionInstance {
  /// Empty for an item that takes the next transmitter.
  QString TransmitterMacAddress;
  /// Empty while no item shows it.
  QString ItemInstanceId;
  /// Null while the transmitter is not connected.
  std::shared_ptr<MiracastSession> Session;
  /// The session, or its state.
  Event<> SessionChanged;
};

/// Listens for transmitters while a project is open, and brings each to its item.
class MiracastService {
 public:
  using Dependencies = Needs<Platform::IScreenCastReceiver, ISessionService, IPlatformService>;
  MiracastService(std::shared_ptr<Platform::IScreenCastReceiver> receiver, std::shared_ptr<ISessionService> session,
                  std::shared_ptr<IPlatformService> platform);

  /// Does nothing where the machine has no receiver.
  void Initialize();
  bool IsInitialized() const { return _maxConnections.has_value(); }
  /// The name under which transmitters list this machine.
  QString FriendlyName() const;

  /// For an item that remembers that transmitter, or none.
  std::shared_ptr<MiracastSessionInstance> GetSession(const QString& macAddress);
  /// Its item has left the board: the transmitter is disconnected.
  void Release(const std::shared_ptr<MiracastSessionInstance>& instance);
  /// Shows the item that waits for the next transmitter.
  void ShowOpenSession();

  void OnSuspending();
  void OnResuming();

 private:
  struct Watched {
    std::shared_ptr<MiracastSession> Session;
    Subscription Watching;
  };

  void listen();
  void onStateChanged(const std::shared_ptr<MiracastSession>& session);
  void onSessionConnected(const std::shared_ptr<MiracastSession>& session);
  void show(const MiracastSessionInstance* instance, JsonObject data);
  void disconnectAllSessions();
  std::shared_ptr<MiracastSessionInstance> find(const QString& macAddress) const;

  std::shared_ptr<Platform::IScreenCastReceiver> _receiver;
  std::shared_ptr<ISessionService> _sessionService;
  std::shared_ptr<IPlatformService> _platform;
  std::optional<int> _maxConnections;
  bool _isSuspended = false;
  std::vector<Watched> _sessions;
  std::vector<std::shared_ptr<MiracastSessionInstance>> _instances;
  Timer _resuming;
  Subscriptions _listening;
  QObject _home;
};

}  // namespace Ivra::BasePlugin
