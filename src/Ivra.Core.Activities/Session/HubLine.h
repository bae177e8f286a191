#pragma once
#include "Ivra.Core.Activities/Http/ActivitiesHttpClient.h"
#include "Ivra.Core.Activities/Hub/HubConnection.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"

namespace Ivra::Core::Activities {

/// A session's line to its hub: asks the service for the session, holds the line, and mends it once after a cut.
class HubLine final : public std::enable_shared_from_this<HubLine> {
 public:
  explicit HubLine(std::shared_ptr<Framework::HttpClientService> http);

  /// Asks for a session of that name unless one is held, and connects unless we are. Gives what was granted.
  Task<NegotiationResponse> StartHubConnectionAsync(QUrl service, QString sessionName);
  /// At once. Forgets the session too: the next start asks for a new one.
  void StopHubConnection();

  /// Empty without a line.
  QString ConnectionId() const { return _hub ? _hub->ConnectionId() : QString(); }
  Task<Json> InvokeAsync(QString method, JsonArray arguments);
  const ActivitiesHttpClient& Http() const { return _client; }

  Event<QString, JsonArray> Received;
  /// The line broke. One attempt to mend it follows, and then one of the other two.
  Event<std::exception_ptr> Reconnecting;
  Event<NegotiationResponse> Reconnected;
  Event<std::exception_ptr> Closed;

 private:
  Task<> connectAsync(std::stop_token token);
  Task<> refreshTokenAsync(std::stop_token token);
  Task<> reconnectAsync(std::exception_ptr failure, bool mayReconnect);

  const std::shared_ptr<Framework::HttpClientService> _http;
  const ActivitiesHttpClient _client;
  QUrl _service;
  std::optional<NegotiationResponse> _negotiation;
  bool _wasRefused = false;  // The last time that a new token was asked for.
  std::shared_ptr<HubConnection> _hub;
  LatestRun _connecting;
  Subscriptions _listening;
};

}  // namespace Ivra::Core::Activities
