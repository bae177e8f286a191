/*
 * Plays the audience service over HTTP and WebSockets: sessions, a SignalR hub and a file store,
 * with Rules to make it misbehave. A client negotiates for a token, shows it at the door, which
 * may send it on to the hub, and gets a second token for one line. That token opens a WebSocket,
 * where a handshake must come before any call. Each open line is a Guest, a board or a device, and
 * the two find each other by session name. The test's own methods act on the board of the newest
 * session, kept in _lastSession.
 */
#include "Support/Audience/AudienceService.h"

#include <QUrlQuery>
#include <QWebSocket>

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Testing {
namespace {

using namespace Core::Activities;
using Framework::PostHome;

// Also the beginnings of the file keys, which exchangeFile compares with the query.
constexpr auto Read = "read", Write = "write";

HttpResponse refuse(int status, const char* why) { return {.Status = status, .Body = why}; }

HttpResponse answer(const JsonObject& content) {
  return {.Body = PrintJson(content), .Headers = {{"Content-Type", "application/json"}}};
}

QString textOf(const Json& json) { return TryFromJson<QString>(json).value_or(QString()); }

// For spans under a day, since QTime wraps at midnight: 90000 ms gives "00:01:30.000", while 25
// hours would give "01:00:00.000".
QString timeSpanOf(Milliseconds time) {
  return QTime(0, 0).addMSecs(static_cast<int>(time.count())).toString("HH:mm:ss.zzz");
}

}  // namespace

struct AudienceService::Guest {
  std::unique_ptr<QWebSocket> Socket;
  Ticket Who;
  QString ConnectionId;
  HubRecordReader Records;
  bool HasShakenHands = false;
  // Set by PingAll and cleared by the pong.
  bool IsPinged = false;
  // Records that wait to leave as one frame. While it holds text, a send has already been posted.
  QString Outbox;
};

AudienceService::AudienceService() : _sockets("audience", QWebSocketServer::NonSecureMode) {
  // Rules.IsDown is read at each request, not when the route is made, so the service can go down
  // and come up again while it runs.
  const auto unlessDown = [this](auto handler) {
    return
        [this, handler](const HttpRequest& request) { return Rules.IsDown ? refuse(503, "Closed") : handler(request); };
  };
  _http.Route("/api/v1/negotiate", unlessDown([this](const HttpRequest& each) { return negotiate(each, false); }));
  _http.Route("/api/v1/refreshtoken", unlessDown([this](const HttpRequest& each) { return negotiate(each, true); }));
  _http.Route("/door/negotiate", unlessDown([this](const HttpRequest& each) { return negotiateLine(each, true); }));
  _http.Route("/hub/negotiate", unlessDown([this](const HttpRequest& each) { return negotiateLine(each, false); }));
  _http.Route("/files/*", unlessDown([this](const HttpRequest& each) { return exchangeFile(each); }));
  _http.Route("/join/*", {.Body = "Here the audience would join."});
  for (const char* path : {"/door/", "/hub/"})
    _http.RouteSocket(path, [this](const HttpRequest& request, QTcpSocket* socket) { openLine(request, socket); });
  QObject::connect(&_sockets, &QWebSocketServer::newConnection, [this] {
    while (QWebSocket* socket = _sockets.nextPendingConnection()) welcome(socket);
  });
}

// A socket that closes while the guests are destroyed would otherwise call leave, which changes
// the very list being torn down.
AudienceService::~AudienceService() {
  for (const auto& guest : _guests) guest->Socket->disconnect();
}

// HTTP.

HttpResponse AudienceService::negotiate(const HttpRequest& request, bool isRenewal) {
  const QByteArray role = request.Headers.value("x-ms-signalr-user-role");
  const std::optional<Json> body = TryParseJson(request.Body);
  if (request.Method != "POST" || !request.Headers.value("content-type").startsWith("application/json") || !body)
    return refuse(400, "No JSON was posted");
  if (role != "admin" && role != "user") return refuse(401, "Who asks?");
  // These keys count as they are written.
  const Json* name = body->AsObject() ? body->AsObject()->FindExact("SessionName") : nullptr;
  const Json* user = body->AsObject() ? body->AsObject()->FindExact("UserName") : nullptr;
  if (!name || !user) return refuse(400, "The names are missing");
  // A refusal by rule goes out as an ordinary JSON answer, not through refuse, so the client has
  // to look for errorMessage.
  if (!Rules.Refusal.isEmpty()) return answer({{"errorMessage", Rules.Refusal}});

  const bool isBoard = role == "admin";
  QString session = textOf(*name);
  // A board gets a new session when it first negotiates and keeps the one it names on renewal. A
  // device joins the session it names in both cases.
  if (isBoard && !isRenewal) session = _lastSession = nextId("session");
  const QDateTime expires = Clock::Current().Now().addMSecs(Rules.TokenLife.count());
  // A board gets a new user id even on renewal, while a device keeps the one it sent.
  const QString userId = isBoard ? nextId("board") : textOf((*body)["UserId"]);
  JsonObject response{{"serviceUrl", _http.Address("/door/?hub=activities").toString()},
                      {"accessToken", issue({isBoard, session, userId, textOf(*user), expires})},
                      {"sessionName", session},
                      {"appUrl", linkOf(session)},
                      {"tokenExpirationDate", ToJson(expires)},
                      {"userId", userId}};
  if (Rules.SessionDuration) response.Set("sessionDuration", timeSpanOf(*Rules.SessionDuration));
  return answer(response);
}

HttpResponse AudienceService::negotiateLine(const HttpRequest& request, bool isAtTheDoor) {
  const Ticket* ticket = ticketOf(request);
  if (!ticket) return refuse(401, "The token does not serve");
  const QUrlQuery query(request.Url);
  if (request.Method != "POST" || query.queryItemValue("hub") != "activities") return refuse(404, "No such hub");
  if (query.queryItemValue("negotiateVersion") != "1") return refuse(400, "Which version?");
  // The client has to negotiate again at /hub/, where isAtTheDoor is false, so it is sent on once
  // at most. The new token carries the same ticket and therefore the same expiry.
  if (isAtTheDoor && Rules.Redirects)
    return answer({{"url", _http.Address("/hub/?hub=activities").toString()}, {"accessToken", issue(*ticket)}});

  const QString token = nextId("secret-line-");
  // From here on this token says who opens the socket. The welcome method takes it out again, so
  // it serves for one line.
  _expected[token] = *ticket;
  const JsonObject transport{{"transport", "WebSockets"}, {"transferFormats", JsonArray{"Text", "Binary"}}};
  // Only the connectionToken is expected. A client that opens its socket with the connectionId is
  // turned away in welcome.
  return answer({{"connectionId", "not this one"},
                 {"connectionToken", token},
                 {"negotiateVersion", 1},
                 {"availableTransports", JsonArray{transport}}});
}

HttpResponse AudienceService::exchangeFile(const HttpRequest& request) {
  const QString right = request.Url.query(), id = request.Url.fileName();
  const QString wanted = request.Method == "PUT" ? Write : Read;
  // The whole query is the key, "read=" or "write=" and an id, so a key for reading cannot upload.
  // An unknown key gives an invalid time, which sorts before now and is refused like an expired
  // one.
  if (!right.startsWith(wanted) || _addresses.value(right) < Clock::Current().Now()) return refuse(403, "Expired");
  if (request.Method == "GET") {
    const StoredFile file = _files.value(id);
    return {.Body = file.Content, .Headers = {{"Content-Type", file.ContentType}}};
  }
  const HttpHeaders& headers = request.Headers;
  // Type and disposition must each come twice, as the plain header and as the x-ms-blob one, with
  // equal values.
  const bool isBlob = headers.value("x-ms-blob-type") == "BlockBlob" && !headers.value("content-type").isEmpty() &&
                      headers.value("x-ms-blob-content-type") == headers.value("content-type") &&
                      headers.value("x-ms-blob-content-disposition") == headers.value("content-disposition") &&
                      headers.value("content-disposition").startsWith("inline;");
  if (!isBlob) return refuse(400, "That is no blob");
  _addresses.remove(right);  // For one upload.
  _files[id] = {request.Body, headers.value("content-type"), headers.value("content-disposition")};
  return {.Status = 201};
}

// Lines.

void AudienceService::openLine(const HttpRequest& request, QTcpSocket* socket) {
  // Checked before the upgrade, so the client sees an HTTP status and not a WebSocket that opens
  // and closes.
  if (Rules.IsDown || !ticketOf(request)) {
    socket->write("HTTP/1.1 401 Unauthorized\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
    socket->disconnectFromHost();
    QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    return;
  }
  _sockets.handleConnection(socket);
}

void AudienceService::welcome(QWebSocket* socket) {
  const QString token = QUrlQuery(socket->requestUrl()).queryItemValue("id", QUrl::FullyDecoded);
  if (!_expected.contains(token)) {
    socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
    return socket->deleteLater();
  }
  // The list holds pointers, so a guest keeps its address while others come and go. The handlers
  // below rely on that, as they hold the bare pointer.
  const auto& guest = _guests.emplace_back(std::make_unique<Guest>());
  guest->Socket.reset(socket);
  guest->Who = _expected.take(token);
  guest->ConnectionId = nextId("connection");
  QObject::connect(socket, &QWebSocket::textMessageReceived,
                   [this, guest = guest.get()](const QString& frame) { receive(*guest, frame); });
  QObject::connect(socket, &QWebSocket::pong, [guest = guest.get()] { guest->IsPinged = false; });
  QObject::connect(socket, &QWebSocket::disconnected, [this, guest = guest.get()] { leave(*guest); });
}

// Runs inside the socket's own signal, so the socket is left to deleteLater instead of dying with
// the guest. The guest leaves the list at once, but lives on in a local until the board has been
// told who left.
void AudienceService::leave(Guest& guest) {
  const auto place = std::ranges::find(_guests, &guest, &std::unique_ptr<Guest>::get);
  const std::unique_ptr<Guest> leaving = std::move(*place);
  _guests.erase(place);
  leaving->Socket->disconnect();
  leaving->Socket.release()->deleteLater();
  if (!leaving->Who.IsBoard && leaving->HasShakenHands) tellBoardOf(*leaving, "oldUser");
}

// A frame may hold several records or a part of one, so the text is gathered first and then read
// record by record. The first record is the handshake. If it fails, the line stays open and the
// next record is tried as a handshake again.
void AudienceService::receive(Guest& guest, const QString& frame) {
  guest.Records.Append(frame);
  while (const std::optional<QString> record = guest.Records.Next()) {
    if (guest.HasShakenHands) {
      handle(guest, ParseHubRecord(*record));
      continue;
    }
    const bool isJson = TryParseJson(*record).value_or(Json())["protocol"] == Json("json");
    guest.HasShakenHands = isJson;
    send(guest, isJson ? JsonObject() : JsonObject{{"error", "Only JSON is spoken here."}});
    if (isJson && !guest.Who.IsBoard) tellBoardOf(guest, "newUser");
  }
}

void AudienceService::handle(Guest& guest, const HubRecord& record) {
  if (record.Type == HubRecordType::Ping) return send(guest, {{"type", 6}});
  if (record.Type != HubRecordType::Invocation) return;
  const QString connection = guest.ConnectionId;
  // An answer may be held until after its guest has left, so this keeps the connection id and
  // looks the guest up anew. A call without an invocation id gets no answer, and a null value
  // leaves the key out of the completion.
  const auto reply = [this, connection, id = record.InvocationId](const QString& key, const Json& value) {
    Guest* asker = id.isEmpty() ? nullptr : find(connection);
    if (!asker) return;
    JsonObject completion{{"type", 3}, {"invocationId", id}};
    if (!value.IsNull()) completion.Set(key, value);
    send(*asker, completion);
  };
  // Rules.Calls concerns boards alone. No and Failure answer without performing the call, though
  // it is still recorded, while Held performs it now and keeps back just the answer.
  const Answer how = guest.Who.IsBoard ? Rules.Calls : Answer::AtOnce;
  if (guest.Who.IsBoard) _calls.push_back({record.Target, record.Arguments});
  if (how == Answer::No) return reply("result", false);
  if (how == Answer::Failure) return reply("error", "The hub has its moods.");
  try {
    const Json result = perform(guest, record.Target, record.Arguments);
    if (how == Answer::Held)
      _heldAnswers.push_back([=] { reply("result", result); });
    else
      reply("result", result);
  } catch (const Exception& failure) {
    reply("error", failure.what());
  }
}

Json AudienceService::perform(Guest& guest, const QString& method, const JsonArray& arguments) {
  // A missing argument or one that is no text throws, which handle turns into an error completion.
  const auto text = [&](int index) {
    const QString* value = index < arguments.size() ? arguments[index].AsString() : nullptr;
    return value ? *value : throw Exception(method + " needs another text.");
  };
  // Gives true even if the session has no device, unlike the calls to a single device, whose
  // result says whether it was found.
  const auto tellDevices = [&](const QString& event, const JsonArray& values) {
    for (const auto& each : _guests)
      if (!each->Who.IsBoard && each->HasShakenHands && each->Who.Session == guest.Who.Session)
        tell(*each, event, values);
    return Json(true);
  };
  const QString name = method.toLower();  // As the real hub does.
  if (!guest.Who.IsBoard) {
    if (name == "introduce") {
      if (Guest* board = findBoard(guest.Who.Session))
        tell(
            *board, "sessionUser",
            {JsonObject{
                {"userName", guest.Who.UserName}, {"userId", guest.Who.UserId}, {"connectionId", guest.ConnectionId}}});
      return {};
    }
    if (name == "send") {
      // The board gets one text that it has to parse again, with the sender's id beside the data.
      // Without a board the call still succeeds.
      const JsonObject envelope{{"userId", guest.Who.UserId}, {"data", arguments.value(1)}};
      if (Guest* board = findBoard(guest.Who.Session)) tell(*board, text(0), {PrintJsonText(envelope)});
      return {};
    }
    throw Exception("Only the board may call " + method);
  }
  if (name == "broadcastall") return tellDevices(text(0), {});
  if (name == "broadcastdataall") return tellDevices(text(0), {text(1)});
  if (name == "broadcastdatato") {
    Guest* device = find(text(0));
    if (device) tell(*device, text(1), {text(2)});
    return device != nullptr;
  }
  if (name == "closeconnection") {
    Guest* device = find(text(0));
    if (device)
      PostHome([socket = QPointer(device->Socket.get())] {
        if (socket) socket->close();
      });
    return device != nullptr;
  }
  const Json request = arguments.value(0);
  const QString id = textOf(request["fileId"]);
  // Nothing is stored under the new id until the upload arrives, so asking for its download
  // address before that gives "No such file".
  if (name == "getuploaduri" && !textOf(request["contentType"]).isEmpty()) return fileAnswer(nextId("file"), Write);
  if (name == "getdownloaduri" && _files.contains(id)) return fileAnswer(id, Read);
  if (name == "getdownloaduri") return JsonObject{{"errorMessage", "No such file"}};
  if (name == "deletefile" && _files.remove(id)) return {};
  // Also reached by deletefile with an unknown id and by getuploaduri without a content type.
  throw Exception("The hub cannot do that: " + method);
}

// Stores a file without an upload and gives what getdownloaduri would give, with the size added.
// The address expires after Rules.AddressLife like the others.
JsonObject AudienceService::Keep(const QByteArray& content, const QByteArray& contentType) {
  const QString id = nextId("file");
  _files[id] = {content, contentType, {}};
  JsonObject file = *fileAnswer(id, Read).AsObject();
  file.Set("size", content.size());
  return file;
}

// With Rules.HasNoRoom the uri is empty, but the id and the expiry are given as usual.
Json AudienceService::fileAnswer(const QString& id, const QString& right) {
  const QString key = right + "=" + nextId("key");
  const QDateTime expires = Clock::Current().Now().addMSecs(Rules.AddressLife.count());
  _addresses[key] = expires;
  const QString address = _http.Address("/files/" + id + "?" + key).toString();
  return JsonObject{
      {"fileId", id}, {"uri", Rules.HasNoRoom ? QString() : address}, {"expirationDate", ToJson(expires)}};
}

// Sending.

void AudienceService::send(Guest& guest, const JsonObject& record) {
  if (Rules.IsSilent && guest.Who.IsBoard) return;
  const QString text = PrintJsonText(record) + RecordEnd;
  if (Rules.PacksRecords) {
    // The first record into an empty outbox posts the send, and later ones join it until it runs.
    // By then the guest may have left, hence the lookup by connection.
    if (guest.Outbox.isEmpty())
      PostHome([this, connection = guest.ConnectionId] {
        if (Guest* waiting = find(connection)) waiting->Socket->sendTextMessage(std::exchange(waiting->Outbox, {}));
      });
    guest.Outbox += text;
  } else if (Rules.CutsRecords) {
    // The cut falls in the middle of the record: 41 characters go out as 20 and 21.
    guest.Socket->sendTextMessage(text.left(text.size() / 2));
    guest.Socket->sendTextMessage(text.mid(text.size() / 2));
  } else {
    guest.Socket->sendTextMessage(text);
  }
}

void AudienceService::tell(Guest& guest, const QString& event, const JsonArray& arguments) {
  send(guest, {{"type", 1}, {"target", event}, {"arguments", arguments}});
}

// The role is the key that holds the user: "newUser" after a device's handshake, "oldUser" when it
// leaves.
void AudienceService::tellBoardOf(const Guest& device, const QString& role) {
  const JsonObject user{
      {"userName", device.Who.UserName}, {"userId", device.Who.UserId}, {"connectionId", device.ConnectionId}};
  if (Guest* board = findBoard(device.Who.Session)) tell(*board, "sessionUsersChanged", {JsonObject{{role, user}}});
}

// The newest session must have a board that has shaken hands, as for the other methods that call
// findBoard without a session.
void AudienceService::SendToBoard(const QString& event, const JsonArray& arguments) {
  tell(*findBoard(), event, arguments);
}

// Goes past send, so no rule applies and no record end is added. The caller writes the frame
// exactly as it shall arrive.
void AudienceService::SendFrameToBoard(const QString& text) { findBoard()->Socket->sendTextMessage(text); }

// Sends the hub's ping record and then the WebSocket's own ping. Only the second is tracked, by
// its pong.
void AudienceService::PingAll() {
  for (const auto& guest : _guests) {
    send(*guest, {{"type", 6}});
    guest->IsPinged = true;
    guest->Socket->ping();
  }
}

// A guest that leaves no longer counts, so this is also true when nobody is connected.
bool AudienceService::IsPingHeard() const {
  return std::ranges::none_of(_guests, [](const auto& guest) { return guest->IsPinged; });
}

// Drops the connection without a closing handshake, so to the client the line just breaks.
void AudienceService::CutBoard() { findBoard()->Socket->abort(); }

void AudienceService::DismissBoard(const QString& reason, bool mayReturn) {
  JsonObject record{{"type", 7}, {"allowReconnect", mayReturn}};
  if (!reason.isEmpty()) record.Set("error", reason);
  Guest& board = *findBoard();
  // Must go before the close, since it tells the client whether it may come back.
  send(board, record);
  board.Socket->close();
}

// Answers go out newest first: calls 1, 2 and 3 are answered as 3, 2, 1, so the client has to
// match them by invocation id. The list is emptied beforehand, so an answer held meanwhile waits
// for the next release.
void AudienceService::ReleaseAnswers() {
  const auto answers = std::exchange(_heldAnswers, {});
  for (auto each = answers.rbegin(); each != answers.rend(); ++each) (*each)();
}

// Who is who.

QString AudienceService::issue(Ticket ticket) {
  const QString token = nextId("token");
  _tickets[token] = std::move(ticket);
  return token;
}

// Gives a device its ticket for the newest session without the first negotiation. It lasts a day
// whatever Rules.TokenLife says, and its address is the hub's, so the door's redirect is not met.
HubAddress AudienceService::Admit(const QString& userId, const QString& userName) {
  const QDateTime expires = Clock::Current().Now().addDays(1);
  return {_http.Address("/hub/?hub=activities"), issue({false, _lastSession, userId, userName, expires})};
}

// The pointer leads into _tickets, so it must not be kept across a change to them. A ticket that
// expires exactly now no longer serves.
const AudienceService::Ticket* AudienceService::ticketOf(const HttpRequest& request) const {
  QString token = QString::fromLatin1(request.Headers.value("authorization"));
  const auto ticket = token.startsWith("Bearer ") ? _tickets.find(token.mid(7)) : _tickets.end();
  return ticket != _tickets.end() && ticket->Expires > Clock::Current().Now() ? &*ticket : nullptr;
}

AudienceService::Guest* AudienceService::findBoard() const { return findBoard(_lastSession); }

// A board that has not shaken hands does not count, so events for it are dropped, not queued. If a
// session has two such lines, the older one is found.
AudienceService::Guest* AudienceService::findBoard(const QString& session) const {
  for (const auto& guest : _guests)
    if (guest->Who.IsBoard && guest->Who.Session == session && guest->HasShakenHands) return guest.get();
  return nullptr;
}

AudienceService::Guest* AudienceService::find(const QString& connectionId) const {
  for (const auto& guest : _guests)
    if (guest->ConnectionId == connectionId) return guest.get();
  return nullptr;
}

QString AudienceService::linkOf(const QString& session) const {
  return Rules.Link.isEmpty() ? _http.Address("/join/" + session).toString() : Rules.Link;
}

// Counts the boards' calls, refused and failed ones included. The case must match what the client
// sent, although perform ignores it.
size_t AudienceService::CountCalls(const QString& method) const {
  return std::ranges::count(_calls, method, &Call::Method);
}

// Counts lines, not people: a user who is connected twice counts as two.
size_t AudienceService::CountDevices() const {
  return std::ranges::count_if(_guests, [](const auto& guest) { return !guest->Who.IsBoard && guest->HasShakenHands; });
}

}  // namespace Ivra::Testing
