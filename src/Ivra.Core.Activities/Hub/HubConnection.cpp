#include "Ivra.Core.Activities/Hub/HubConnection.h"

#include <QTcpSocket>
#include <QWebSocket>

#include "Ivra.Core.Activities/Http/ActivitiesHttpClient.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"

namespace Ivra::Core::Activities {
namespace {

constexpr Logger logger{"HubConnection"};

constexpr int MaxRedirects = 5;
constexpr auto PingInterval = 15s;
constexpr auto LongestSilence = 30s;
/// In bytes. A frame may hold many records.
constexpr quint64 MaxFrameSize = 4 * MaxRecordLength;
/// In bytes: what is read in one turn of the event loop, unless a single frame is larger.
constexpr qint64 ReadSize = 64 << 10;

void letGo(QWebSocket* socket) {
  socket->disconnect();
  socket->abort();
  socket->deleteLater();  // It may be what called us.
}

/// Else a flood that waits in the system's buffers would be read in one go, however long that takes.
void readInSlices(QWebSocket& line) {
  auto* const socket = line.findChild<QTcpSocket*>();
  if (!socket) return;
  socket->setReadBufferSize(ReadSize);
  // A frame is only taken whole, so the buffer grows until it fits.
  QObject::connect(socket, &QTcpSocket::readyRead, &line, [socket] {
    const bool isFull = socket->bytesAvailable() >= socket->readBufferSize();
    const qint64 size = isFull ? 2 * socket->readBufferSize() : std::max(ReadSize, socket->bytesAvailable() + 1);
    if (size != socket->readBufferSize()) socket->setReadBufferSize(size);
  });
}

QUrl withQuery(QUrl url, const QByteArray& parameter) {
  const QByteArray before = url.query(QUrl::FullyEncoded).toLatin1();
  url.setQuery(QString::fromLatin1(before.isEmpty() ? parameter : before + '&' + parameter));
  return url;
}

QNetworkRequest requestTo(const QUrl& url, const QString& accessToken) {
  QNetworkRequest request(url);
  // The token is for this address, and for none to which that may point.
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  if (!accessToken.isEmpty()) request.setRawHeader("Authorization", "Bearer " + accessToken.toUtf8());
  return request;
}

QString textOf(const Json& json) { return TryFromJson<QString>(json).value_or(QString()); }

bool offersWebSockets(const JsonObject& answer) {
  const JsonArray* transports = answer["availableTransports"].AsArray();
  return transports && std::ranges::any_of(*transports, [](const Json& transport) {
           return textOf(transport["transport"]).compare("WebSockets", Qt::CaseInsensitive) == 0;
         });
}

}  // namespace

HubConnection::HubConnection(std::shared_ptr<Framework::HttpClientService> http)
    : _http(std::move(http)), _socket(nullptr, letGo) {}

HubConnection::~HubConnection() { Close(); }

// Connecting.

Task<> HubConnection::ConnectAsync(HubAddress address) {
  const auto self = SharedFrom(this);
  _patience.Start(PatienceWithService,
                  [this] { end(std::make_exception_ptr(TimeoutException("The hub did not let us in in time."))); });
  const std::exception_ptr failure = co_await FailureOf(openAsync(std::move(address)));
  if (failure) end(failure);
  if (_end) std::rethrow_exception(_end);
}

Task<> HubConnection::openAsync(HubAddress address) {
  const auto self = SharedFrom(this);
  for (int round = 0; round <= MaxRedirects; ++round) {
    const JsonObject answer = co_await negotiateAsync(address);
    if (const QString error = textOf(answer["error"]); !error.isEmpty()) throw HubException("The hub says: " + error);
    if (const QString target = textOf(answer["url"]); !target.isEmpty()) {
      const QUrl next(target);
      if (address.Url.scheme() == "https" && next.scheme() != "https")
        throw HubException("The hub leads to an insecure address.");
      address = {next, textOf(answer["accessToken"])};
      continue;
    }
    if (!offersWebSockets(answer)) throw HubException("The hub offers no WebSockets.");
    _connectionId = textOf(answer["connectionId"]);
    const QString token = textOf(answer["connectionToken"]);  // Older hubs have none.
    openSocket(address, token.isEmpty() ? _connectionId : token);
    co_await _opened.GetTask();
    co_return;
  }
  throw HubException("The hub leads from one address to the next.");
}

Task<JsonObject> HubConnection::negotiateAsync(HubAddress address) {
  const auto self = SharedFrom(this);
  QUrl url = withQuery(address.Url, "negotiateVersion=1");
  const QString path = url.path(QUrl::FullyEncoded);
  url.setPath(path + (path.endsWith('/') ? "negotiate" : "/negotiate"), QUrl::StrictMode);

  QNetworkRequest request = requestTo(url, address.AccessToken);
  request.setHeader(QNetworkRequest::ContentTypeHeader, "text/plain;charset=UTF-8");
  const HttpAnswer answer =
      co_await CompleteAsync(_http->Client().post(request, QByteArray()), {}, _ending.get_token());
  if (answer.Status == 401 || answer.Status == 403)
    throw HubRefusalException("The hub refuses us: " + answer.Outcome());
  if (!answer.Success()) throw HubException("The hub cannot be reached: " + answer.Outcome());
  const std::optional<Json> json = TryParseJson(answer.Body);
  if (!json || !json->AsObject()) throw HubException("What answers is no hub.");
  co_return *json->AsObject();
}

void HubConnection::openSocket(const HubAddress& address, const QString& connection) {
  QUrl url = withQuery(address.Url, "id=" + QUrl::toPercentEncoding(connection));
  url.setScheme(url.scheme() == "https" ? "wss" : "ws");

  _socket.reset(new QWebSocket);
  _socket->setMaxAllowedIncomingMessageSize(MaxFrameSize);
  _socket->setMaxAllowedIncomingFrameSize(MaxFrameSize);
  const auto breakOff = [this](const QString& why) { end(std::make_exception_ptr(HubException(why))); };
  QObject::connect(_socket.get(), &QWebSocket::connected,
                   [this] { send(JsonObject{{"protocol", "json"}, {"version", 1}}); });
  QObject::connect(_socket.get(), &QWebSocket::textMessageReceived, [this](const QString& frame) { receive(frame); });
  QObject::connect(_socket.get(), &QWebSocket::disconnected, [=] { breakOff("The line to the hub was cut."); });
  QObject::connect(_socket.get(), qOverload<QAbstractSocket::SocketError>(&QWebSocket::error),
                   [=, this] { breakOff("The line to the hub broke: " + _socket->errorString()); });
  _socket->open(requestTo(url, address.AccessToken));
  readInSlices(*_socket);
}

// Talking.

void HubConnection::send(const JsonObject& record) { _socket->sendTextMessage(PrintJsonText(record) + RecordEnd); }

Task<Json> HubConnection::InvokeAsync(QString method, JsonArray arguments) {
  const auto self = SharedFrom(this);
  if (!_isOpen) throw HubException("There is no line to the hub.");
  const QString id = QString::number(++_callCount);
  const TaskSource<Json> answer = _calls[id];
  const Subscription alarm = Clock::Current().After(PatienceWithService, [answer, method] {
    answer.SetException(
        std::make_exception_ptr(TimeoutException("The hub did not answer \"" + method + "\" in time.")));
  });
  send({{"type", static_cast<int>(HubRecordType::Invocation)},
        {"invocationId", id},
        {"target", method},
        {"arguments", std::move(arguments)}});
  const std::exception_ptr failure = co_await FailureOf(answer.GetTask());
  _calls.erase(id);
  if (failure) std::rethrow_exception(failure);
  co_return answer.GetTask().Result();
}

void HubConnection::receive(const QString& frame) {
  _lastHeard = Clock::Current().Elapsed();
  _records.Append(frame);
  if (!_isWorking) Safe::Run("workOffFramesAsync", [this] { return workOffFramesAsync(); });
}

Task<> HubConnection::workOffFramesAsync() {
  const auto self = SharedFrom(this);
  _isWorking = true;
  TimeSlice slice;
  try {
    while (const std::optional<QString> record = _end ? std::nullopt : _records.Next()) {
      if (_isOpen)
        handle(ParseHubRecord(*record));
      else
        handleHandshake(*record);
      co_await slice.GiveWayAsync();
    }
  } catch (const HubProtocolException&) {
    end(std::current_exception());
  }
  _isWorking = false;
}

void HubConnection::handleHandshake(const QString& record) {
  const std::optional<Json> answer = TryParseJson(record);
  if (!answer || !answer->AsObject()) throw HubProtocolException("The hub does not speak our protocol.");
  if (const QString error = textOf((*answer)["error"]); !error.isEmpty())
    throw HubProtocolException("The hub does not speak our protocol: " + error);

  _isOpen = true;
  _pings.StartRepeating(PingInterval, [this] { send({{"type", static_cast<int>(HubRecordType::Ping)}}); });
  watchForSilence();
  _opened.SetResult();
}

void HubConnection::handle(const HubRecord& record) {
  switch (record.Type) {
    case HubRecordType::Invocation:
      Safe::Run(record.Target, [&] { Received.Raise(record.Target, record.Arguments); });
      return;
    case HubRecordType::Completion:
      if (const auto call = _calls.find(record.InvocationId); call == _calls.end())
        logger.Debug("An answer came too late.");
      else if (record.Error.isNull())
        call->second.SetResult(record.Result);
      else
        call->second.SetException(std::make_exception_ptr(Exception("The hub says: " + record.Error)));
      return;
    case HubRecordType::Close:
      end(std::make_exception_ptr(HubException("The hub has closed the line. " + record.Error)), record.AllowReconnect);
      return;
    case HubRecordType::Ping:
      return;
  }
}

void HubConnection::watchForSilence() {
  const Milliseconds silence = Clock::Current().Elapsed() - _lastHeard;
  if (silence >= LongestSilence) return end(std::make_exception_ptr(HubException("The hub has fallen silent.")));
  _patience.Start(LongestSilence - silence, [this] { watchForSilence(); });
}

// Ending.

void HubConnection::Close() {
  Lost.Cleanup();
  Received.Cleanup();
  if (_isOpen) _socket->close();
  end(std::make_exception_ptr(OperationCanceledException()));
}

void HubConnection::end(std::exception_ptr why, bool mayReconnect) {
  if (_end) return;
  _end = why;
  const bool wasOpen = std::exchange(_isOpen, false);
  _patience.Stop();
  _pings.Stop();
  _socket.reset();
  _ending.request_stop();
  _opened.SetCanceled();
  for (const auto& [id, call] : _calls) call.SetException(why);
  if (wasOpen) Lost.Raise(why, mayReconnect);
}

}  // namespace Ivra::Core::Activities
