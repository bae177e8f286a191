/*
 * Keeps one receiver session open for the next transmitter and ties each that connects to an item
 * on the board. A session reports its state to onStateChanged, which finds or makes the instance
 * for a new transmitter, or drops a session that has ended, and then listens again if there is
 * room. Sessions live only while a project is open and the application is not suspended. Instances
 * can outlive them, so that a returning transmitter finds its item by address.
 */
#include "Ivra.BasePlugin/Miracast/MiracastService.h"

#include <QGuiApplication>

#include "Ivra.BasePlugin/Miracast/MiracastPlugin.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"MiracastService"};
constexpr int LongestName = 32;

}  // namespace

MiracastService::MiracastService(std::shared_ptr<Platform::IScreenCastReceiver> receiver,
                                 std::shared_ptr<ISessionService> session, std::shared_ptr<IPlatformService> platform)
    : _receiver(std::move(receiver)), _sessionService(std::move(session)), _platform(std::move(platform)) {}

void MiracastService::Initialize() {
  if (!_receiver->IsAvailable()) return;
  const auto [shortcoming, maxConnections] = _receiver->GetStatus();
  // This return leaves _maxConnections unset, so IsInitialized stays false.
  if (!shortcoming.isEmpty()) return logger.Warn("Miracast not fully supported: " + shortcoming);
  logger.Info(Format("Miracast initialized: Supported, max connections {0}", maxConnections));
  if (const auto why =
          _receiver->ApplySettings(FriendlyName(), Framework::Truncate(_platform->ModelName(), LongestName)))
    logger.Error("Miracast receiver setup failed: " + *why);

  // It must be set before listen runs, which reads it unchecked.
  _maxConnections = maxConnections;
  _listening += _sessionService->ProjectOpened.Subscribe([this] { listen(); });
  _listening += _sessionService->ProjectClosed.Subscribe([this] { disconnectAllSessions(); });
  // Every state but suspended leads to OnResuming, which does nothing unless a suspension came
  // before. With _home as context, the connection ends together with the service.
  QObject::connect(qGuiApp, &QGuiApplication::applicationStateChanged, &_home, [this](Qt::ApplicationState state) {
    Safe::Run([&] { state == Qt::ApplicationSuspended ? OnSuspending() : OnResuming(); });
  });
  listen();
}

QString MiracastService::FriendlyName() const {
  return Framework::Truncate(_platform->FriendlyDeviceName(), LongestName);
}

// A known address gets its existing instance. An empty one gets a new instance each time, even
// while another is waiting.
std::shared_ptr<MiracastSessionInstance> MiracastService::GetSession(const QString& macAddress) {
  if (const auto known = find(macAddress); known && !macAddress.isEmpty()) return known;
  const auto& instance = _instances.emplace_back(std::make_shared<MiracastSessionInstance>());
  instance->TransmitterMacAddress = macAddress;
  return instance;
}

void MiracastService::Release(const std::shared_ptr<MiracastSessionInstance>& instance) {
  std::erase(_instances, instance);
  // The instance has left the list and lost its session before Disconnect raises StateChanged, so
  // onStateChanged does not notify it; it only drops the session and listens again.
  if (const auto session = std::exchange(instance->Session, nullptr)) session->Disconnect();
}

void MiracastService::ShowOpenSession() { show(find({}).get(), {}); }

void MiracastService::OnSuspending() {
  _isSuspended = true;
  // A resume still counting down would otherwise clear the flag during the new suspension.
  _resuming.Stop();
  disconnectAllSessions();
}

void MiracastService::OnResuming() {
  // Further activations within the two seconds do not restart the wait.
  if (!_isSuspended || _resuming.IsRunning()) return;
  _resuming.Start(2s, [this] {
    _isSuspended = false;
    listen();
  });
}

// One session is open for the next transmitter, as long as there is room for one.
void MiracastService::listen() {
  // A transmitter that is still asking counts as open, so the next session waits until it is
  // accepted or gone. With room for two and one casting, a second session is opened; once that
  // connects, the list is full.
  const auto isOpen = [](const Watched& each) {
    return each.Session->State() == SessionState::Listening || each.Session->State() == SessionState::Connecting;
  };
  if (_isSuspended || !_sessionService->Project() || std::ssize(_sessions) >= *_maxConnections ||
      std::ranges::any_of(_sessions, isOpen))
    return;

  const auto session =
      std::make_shared<MiracastSession>(_receiver->CreateSession(), Format("MiracastSession{0}", _sessions.size()));
  // Start ends by reporting Listening, which onStateChanged would take for the end of the session,
  // so it is watched only afterwards.
  session->Start();
  if (session->State() == SessionState::Error) return;
  // The session owns the event, so a strong pointer in the handler would keep it alive for ever.
  _sessions.push_back({session, session->StateChanged.Subscribe(
                                    [this, weak = std::weak_ptr(session)] { onStateChanged(weak.lock()); })});
}

void MiracastService::onStateChanged(const std::shared_ptr<MiracastSession>& session) {
  if (session->State() == SessionState::Connecting) return onSessionConnected(session);

  // A watched session has already started, so Listening can only come from its Disconnect.
  const bool hasEnded = session->State() == SessionState::Listening;
  if (hasEnded) {
    ReleaseLater(session);
    std::erase_if(_sessions, [&](const Watched& each) { return each.Session == session; });
  }
  // A copy is walked, because a handler of SessionChanged may add or release instances.
  for (const auto& instance : std::vector(_instances)) {
    if (instance->Session != session) continue;
    if (hasEnded) instance->Session = nullptr;
    instance->SessionChanged.Raise();
  }
  listen();
}

void MiracastService::onSessionConnected(const std::shared_ptr<MiracastSession>& session) {
  const Platform::CastTransmitter transmitter = session->Transmitter();
  if (transmitter.MacAddress.isEmpty()) return session->Reject();  // It would get no item, and wait for ever.

  auto instance = find(transmitter.MacAddress);
  // A transmitter without an item of its own takes over the waiting one; only if none waits is a
  // new instance made.
  if (!instance) instance = find({});
  if (!instance) instance = GetSession(transmitter.MacAddress);
  instance->TransmitterMacAddress = transmitter.MacAddress;
  // The new session is in place before the earlier one disconnects, so the end of the earlier one
  // does not clear it.
  if (const auto earlier = std::exchange(instance->Session, session)) earlier->Disconnect();
  instance->SessionChanged.Raise();

  const JsonObject known{{"name", transmitter.Name}, {"macAddress", transmitter.MacAddress}};
  show(instance.get(), {{"miracast", JsonObject{{"transmitter", known}}}});
}

// The data reaches only a newly made item instance; one that is already on the board is just
// shown.
void MiracastService::show(const MiracastSessionInstance* instance, JsonObject data) {
  if (const auto shown = instance ? _sessionService->TryGetItemInstance(instance->ItemInstanceId) : nullptr) {
    _sessionService->ShowItemInstance(shown);
    return;
  }
  const auto item = _sessionService->Project()->GetOrCreatePluginItem<MiracastExtension>(MiracastExtension::Name);
  _sessionService->ShowNewItemInstance(item, {}, std::move(data));
}

// An item that is still on the board keeps its place, and shows its transmitter again when that returns.
void MiracastService::disconnectAllSessions() {
  for (const Watched& each : std::exchange(_sessions, {})) {
    const auto session = each.Session;
    // Without this, each Disconnect would reach onStateChanged, which would open a new session
    // while the others are being closed.
    session->StateChanged.Cleanup();
    session->Disconnect();
  }
  // An instance that no item shows has no place to keep. The others keep their address, by which
  // find recognizes a returning transmitter.
  std::erase_if(_instances, [](const auto& instance) { return instance->ItemInstanceId.isEmpty(); });
  for (const auto& instance : std::vector(_instances))
    if (std::exchange(instance->Session, nullptr)) instance->SessionChanged.Raise();
}

std::shared_ptr<MiracastSessionInstance> MiracastService::find(const QString& macAddress) const {
  const auto found = std::ranges::find(_instances, macAddress, &MiracastSessionInstance::TransmitterMacAddress);
  return found == _instances.end() ? nullptr : *found;
}

}  // namespace Ivra::BasePlugin
