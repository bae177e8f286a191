#pragma once
#include <QUrl>
#include <map>

#include "Ivra.Core.Activities/Hub/HubRecords.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Event.h"

class QWebSocket;

namespace Ivra::Framework {
class HttpClientService;
}

namespace Ivra::Core::Activities {

/// There is no line to the hub, or it broke.
class HubException : public Exception {
 public:
  using Exception::Exception;
};

/// The hub does not accept the access token.
class HubRefusalException final : public HubException {
 public:
  using HubException::HubException;
};

struct HubAddress {
  QUrl Url;
  /// Secret. It goes to that address alone.
  QString AccessToken;
};

/// One line to a SignalR hub (JSON over a WebSocket), from its negotiation to its end. It connects once: after a loss,
/// make another.
class HubConnection final : public std::enable_shared_from_this<HubConnection> {
 public:
  explicit HubConnection(std::shared_ptr<Framework::HttpClientService> http);
  ~HubConnection();

  /// Follows the hub to wherever it redirects, but never from https to http.
  Task<> ConnectAsync(HubAddress address);
  /// Whatever still waits for the hub is cancelled, and nothing is raised any more.
  void Close();

  bool IsOpen() const { return _isOpen; }
  /// By which others on the hub know us; empty before the connection.
  const QString& ConnectionId() const { return _connectionId; }

  /// Calls one of the hub's methods and gives its result, null where it has none.
  Task<Json> InvokeAsync(QString method, JsonArray arguments);

  /// An event of the hub, with its arguments. They come in order, a few milliseconds' worth at a time.
  Event<QString, JsonArray> Received;
  /// The open line broke, or the hub closed it. The second value is false where the hub wants nobody to come back.
  Event<std::exception_ptr, bool> Lost;

 private:
  Task<> openAsync(HubAddress address);
  Task<JsonObject> negotiateAsync(HubAddress address);
  void openSocket(const HubAddress& address, const QString& connection);
  void send(const JsonObject& record);
  void receive(const QString& frame);
  Task<> workOffFramesAsync();
  void handleHandshake(const QString& record);
  void handle(const HubRecord& record);
  void watchForSilence();
  void end(std::exception_ptr why, bool mayReconnect = true);

  const std::shared_ptr<Framework::HttpClientService> _http;
  std::unique_ptr<QWebSocket, void (*)(QWebSocket*)> _socket;
  QString _connectionId;
  bool _isOpen = false;
  std::exception_ptr _end;  // Why the line has ended; null before.
  std::stop_source _ending;
  TaskSource<> _opened;
  HubRecordReader _records;
  bool _isWorking = false;
  std::map<QString, TaskSource<Json>> _calls;
  int _callCount = 0;
  Milliseconds _lastHeard{0};
  Timer _patience;
  Timer _pings;
};

}  // namespace Ivra::Core::Activities
