#pragma once
#include <QWebSocketServer>
#include <list>

#include "Ivra.Core.Activities/Hub/HubConnection.h"
#include "Ivra.Framework/Core/Json/Json.h"
#include "Support/HttpServer.h"

namespace Ivra::Testing {

/// The audience service, as the board and the audience's devices know it: a real server on loopback, and a strict one.
/// Each negotiation of a board is a session of its own. It goes wrong only as its rules say.
///
/// The board's side is what the real service's clients expect. A device negotiates with the role "user", the session's
/// name, and its own "UserName" and "UserId". On the hub it calls "Introduce" to say who it is, and "Send" with an
/// event's name and content for the board.
class AudienceService {
 public:
  enum class Answer { AtOnce, Held, No, Failure };

  /// They hold from the moment in which they are set.
  struct {
    /// Answers all HTTP requests with 503. Lines that are open stay so.
    bool IsDown = false;
    /// Given in place of a session's own link.
    QString Link;
    /// Negotiations and renewals are answered with this error.
    QString Refusal;
    Milliseconds TokenLife = 1h;
    std::optional<Milliseconds> SessionDuration;
    Milliseconds AddressLife = 1h;
    /// The address of an upload is left out.
    bool HasNoRoom = false;
    /// The hub sends its guests to another address first.
    bool Redirects = false;
    /// All records of one turn of the event loop travel in one frame.
    bool PacksRecords = false;
    /// Each record travels in two frames.
    bool CutsRecords = false;
    /// The hub says nothing more to the board, and keeps its line open.
    bool IsSilent = false;
    /// What becomes of the board's calls.
    Answer Calls = Answer::AtOnce;
  } Rules;

  struct Call {
    QString Method;
    JsonArray Arguments;
  };
  struct StoredFile {
    QByteArray Content;
    QByteArray ContentType;
    QByteArray Disposition;
  };

  AudienceService();
  ~AudienceService();

  /// What the setting "activities.serviceUrl" names.
  QUrl Address() const { return _http.Address("/"); }
  /// The last session's link and name.
  QString Link() const { return linkOf(_lastSession); }
  const std::vector<HttpRequest>& Requests() const { return _http.Requests(); }

  // The board's line.
  bool HasBoard() const { return findBoard() != nullptr; }
  /// Without a word, as a broken cable does.
  void CutBoard();
  /// The hub says good-bye first. The reason may be empty.
  void DismissBoard(const QString& reason, bool mayReturn);
  void SendToBoard(const QString& event, const JsonArray& arguments);
  /// Whatever it is.
  void SendFrameToBoard(const QString& text);
  /// Those of the board, oldest first.
  const std::vector<Call>& Calls() const { return _calls; }
  size_t CountCalls(const QString& method) const;
  /// The calls that were held are answered now, the newest first.
  void ReleaseAnswers();

  /// A line for a device in the audience of the last session.
  Core::Activities::HubAddress Admit(const QString& userId, const QString& userName);
  size_t CountDevices() const;

  /// Gives a sign of life to all.
  void PingAll();
  /// Everybody has heard the last one, and all that was sent before.
  bool IsPingHeard() const;

  const QMap<QString, StoredFile>& Files() const { return _files; }
  /// Keeps what a device has sent. Gives its "fileId", "uri" and "size", with which the device tells the board of it.
  JsonObject Keep(const QByteArray& content, const QByteArray& contentType);

 private:
  struct Ticket {
    bool IsBoard = false;
    QString Session;
    QString UserId;
    QString UserName;
    QDateTime Expires;
  };
  struct Guest;

  HttpResponse negotiate(const HttpRequest& request, bool isRenewal);
  HttpResponse negotiateLine(const HttpRequest& request, bool isAtTheDoor);
  HttpResponse exchangeFile(const HttpRequest& request);
  void openLine(const HttpRequest& request, QTcpSocket* socket);
  void welcome(QWebSocket* socket);
  void leave(Guest& guest);

  void receive(Guest& guest, const QString& frame);
  void handle(Guest& guest, const Core::Activities::HubRecord& record);
  Json perform(Guest& guest, const QString& method, const JsonArray& arguments);
  Json fileAnswer(const QString& id, const QString& right);
  void send(Guest& guest, const JsonObject& record);
  void tell(Guest& guest, const QString& event, const JsonArray& arguments);
  void tellBoardOf(const Guest& device, const QString& role);

  QString issue(Ticket ticket);
  const Ticket* ticketOf(const HttpRequest& request) const;
  Guest* findBoard() const;
  Guest* findBoard(const QString& session) const;
  Guest* find(const QString& connectionId) const;
  QString linkOf(const QString& session) const;
  QString nextId(const QString& kind) { return kind + QString::number(++_idCount); }

  HttpServer _http;
  QWebSocketServer _sockets;
  int _idCount = 0;
  QString _lastSession;
  QMap<QString, Ticket> _tickets;   // By their token.
  QMap<QString, Ticket> _expected;  // By the connection token of the line that is to come.
  std::list<std::unique_ptr<Guest>> _guests;
  std::vector<Call> _calls;
  std::vector<std::function<void()>> _heldAnswers;
  QMap<QString, QDateTime> _addresses;  // The queries of file addresses, until when they serve.
  QMap<QString, StoredFile> _files;
};

}  // namespace Ivra::Testing
