#include "Ivra.Core.Activities/Session/HubLine.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Core::Activities {
namespace {

constexpr Logger logger{"ActivitiesService"};

constexpr auto BeforeReconnecting = 1s;

}  // namespace

HubLine::HubLine(std::shared_ptr<Framework::HttpClientService> http) : _http(http), _client(std::move(http)) {}

Task<NegotiationResponse> HubLine::StartHubConnectionAsync(QUrl service, QString sessionName) {
  const auto self = SharedFrom(this);
  if (_hub && _hub->IsOpen()) {
    logger.Info("Hub connection already started");
    co_return *_negotiation;
  }
  _service = std::move(service);
  const std::stop_token token = _connecting.Restart();
  if (_negotiation) {
    logger.Info("Skipping negotiation. Checking hub connection.");
  } else {
    NegotiationResponse granted = co_await _client.NegotiateAsync(_service, sessionName, token);
    ThrowIfStopped(token);
    if (!granted.Success()) throw SignalRException("The service refuses: " + granted.ErrorMessage);
    _negotiation = std::move(granted);
    _wasRefused = false;
  }
  co_await connectAsync(token);
  ThrowIfStopped(token);
  co_return *_negotiation;
}

void HubLine::StopHubConnection() {
  _connecting.Stop();
  _listening.Clear();
  if (const auto hub = std::exchange(_hub, nullptr)) hub->Close();
  _negotiation.reset();
}

Task<> HubLine::connectAsync(std::stop_token token) {
  const auto self = SharedFrom(this);
  if (_negotiation->HasTokenExpired()) co_await refreshTokenAsync(token);
  ThrowIfStopped(token);

  logger.Info("Starting Hub connection");
  _listening.Clear();
  if (_hub) _hub->Close();
  _hub = std::make_shared<HubConnection>(_http);
  _listening +=
      _hub->Received.Subscribe([this](const auto& name, const auto& values) { Received.Raise(name, values); });
  _listening += _hub->Lost.Subscribe([this](const std::exception_ptr& failure, bool mayReconnect) {
    Safe::Run("reconnectAsync", [=, this] { return reconnectAsync(failure, mayReconnect); });
  });
  const Task<> connecting = _hub->ConnectAsync({QUrl(_negotiation->ServiceUrl), _negotiation->AccessToken});
  const std::exception_ptr failure = co_await FailureOf(connecting);
  ThrowIfStopped(token);
  if (!failure) co_return;
  // The hub may have forgotten the token before its time.
  if (Framework::Is<HubRefusalException>(failure)) _negotiation->TokenExpirationDate = QDateTime::fromSecsSinceEpoch(0);
  std::rethrow_exception(failure);
}

/// A refusal leaves us the session's name and link. After the second one in a row the session counts as gone.
Task<> HubLine::refreshTokenAsync(std::stop_token token) {
  const auto self = SharedFrom(this);
  NegotiationResponse renewed = co_await _client.RefreshTokenAsync(_service, _negotiation->SessionName, token);
  ThrowIfStopped(token);
  const bool isRefusal = !renewed.Success();
  if (isRefusal && std::exchange(_wasRefused, true)) _negotiation.reset();
  if (isRefusal) throw SignalRException("Failed to return Signalr AccessToken : " + renewed.ErrorMessage);
  _wasRefused = false;
  for (const auto field :
       {&NegotiationResponse::ServiceUrl, &NegotiationResponse::SessionName, &NegotiationResponse::AppUrl})
    if ((renewed.*field).isEmpty()) renewed.*field = (*_negotiation).*field;
  _negotiation = std::move(renewed);
}

Task<> HubLine::reconnectAsync(std::exception_ptr failure, bool mayReconnect) {
  const auto self = SharedFrom(this);
  const std::stop_token token = _connecting.Restart();
  if (mayReconnect) {
    Reconnecting.Raise(failure);
    co_await Delay(BeforeReconnecting, token);
    ThrowIfStopped(token);
    failure = co_await FailureOf(connectAsync(token));
    ThrowIfStopped(token);
  }
  if (failure)
    Closed.Raise(failure);
  else
    Reconnected.Raise(*_negotiation);
}

Task<Json> HubLine::InvokeAsync(QString method, JsonArray arguments) {
  if (!_hub) return FailedTask<Json>(std::make_exception_ptr(HubException("There is no line to the hub.")));
  return _hub->InvokeAsync(std::move(method), std::move(arguments));
}

}  // namespace Ivra::Core::Activities
