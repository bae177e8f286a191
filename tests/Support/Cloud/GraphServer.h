#pragma once
#include <QTemporaryDir>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Support/HttpServer.h"

namespace Ivra::Testing {

/// The drives of an organization behind the interface of Microsoft Graph, on loopback, and its sites with their own
/// interfaces ("/_api/v2.0", and the older "/_api/web"). It keeps real trees, and is as strict and as awkward as the
/// service: small pages, links that tell nothing, contents on another origin, names that ignore letter case.
/// Another program can use it as the real one, through `ProxyAddress()`.
///
/// The user's own drive is "d1".
class GraphServer {
 public:
  struct Item {
    QString Id;
    QString Name;
    QString ParentId;
    QString DriveId;
    bool IsFolder = false;
    bool IsCreatedByTeams = false;
    QMap<QString, QString> Fields;  ///< Of the item in its library's list.
    QByteArray Content;             ///< Of a file that lies on no disk.
    FilePath File;                  ///< Else its content's place.
    std::optional<qint64> Size;     ///< What listings say, where that is not the truth.
    QDateTime Modified;
    QDateTime Created = {};  ///< Where that is another date.
    bool IsDeleted = false;
    qint64 ChangedAt = 0;  ///< Counts changes.
    std::vector<QString> Children;
  };

  struct Library {
    QString DriveId;
    QString Name;
    QString RootId;
    QUrl Address;
    QDateTime Created;
  };

  struct Site {
    QString Id;
    QString Name;
    QUrl Address;
    QString GroupId;
    std::vector<Library> Libraries;  ///< The first is the default one.
  };

  /// What goes wrong with one request.
  struct Fault {
    int Status = 0;  ///< Refuses with this. 0 does what was asked, and loses the answer.
    QByteArray RetryAfter = {};
    QString Code = "serviceNotAvailable";
    bool IsDone = false;                  ///< Refuses what it has done.
    bool IsSilent = false;                ///< The answer never ends.
    std::optional<qint64> SendOnly = {};  ///< Of a content.
  };

  GraphServer();

  /// Of the service: ends in "/v1.0".
  QString Address() const { return _server.Address("/v1.0").toString(); }
  /// For `HTTPS_PROXY`: whatever host is asked for, this drive answers.
  QString ProxyAddress() const { return _server.Address("").toString(); }

  /// With its first library, "Documents". It stays where it is until the next site comes.
  Site& AddSite(const QString& name, const QString& groupId = {});
  Library AddLibrary(Site& site, const QString& name);
  /// What else the service offers: "/me/messages", or "/me/messages/*" for all below that. The token is checked before.
  void Serve(const QString& path, HttpServer::Handler handler) { _others[path] = std::move(handler); }

  /// Both give the new item's id. Without a parent it lies in the root folder of the user's drive.
  QString AddFolder(const QString& name, const QString& parent = "root");
  QString AddFile(const QString& name, QByteArray content, const QString& parent = "root");
  /// Shows a folder of this computer. Its files are read when they are asked for.
  void AddTree(const FilePath& folder, const QString& parent = "root");

  /// Null where there is none.
  Item* Find(const QString& path);
  Item& At(const QString& id) { return _items[id]; }
  void Delete(const QString& id);
  /// "a.png sub/ sub/b.png", sorted.
  QString Tree() const;
  QByteArray ContentOf(const Item& item) const;

  /// The next request whose method and address hold these gets the fault; the further ones of a list in turn.
  void Fail(const QString& request, std::vector<Fault> faults);
  /// The request after so many others gets the fault, whatever it is.
  void FailAfter(int requests, Fault fault) { _later = {requests, fault}; }
  /// Whether that request has not come yet.
  bool IsFaultPending() const { return _later.has_value(); }
  /// "GET /drives/d1/root" and so on, since the last call. Contents count as "CONTENT", uploads as "SLICE".
  QStringList TakeLog() { return std::exchange(_log, {}); }

  void GoAway() {
    _server.GoAway();
    _contents.GoAway();
  }
  void ComeBack() {
    _server.ComeBack();
    _contents.ComeBack();
  }

  /// Each answer takes that long. Most faults of a cloud's users show only from 0.3 s on.
  void SetDelay(std::chrono::milliseconds delay) { _server.Delay = _contents.Delay = delay; }

  int PageSize = 3;
  /// As the service does now and then. Some clients take such a page for the last.
  bool HasEmptyPages = true;
  /// The only one that is accepted, unless an authority vouches for others. Ada may also come with her password,
  /// "pass".
  QByteArray Token = "t";
  std::function<bool(const QByteArray& token)> IsVouchedFor;
  QString OrganizationName;
  qint64 Quota = std::numeric_limits<qint64>::max();
  bool KnowsVersions = true;  ///< Else it refuses those that it has told.
  /// How far this clock is ahead of ours.
  int ClockAheadSeconds = 0;
  /// How often a copy is still under way when it is asked for.
  int CopiesLast = 0;
  /// Feeds that began before this change are too old.
  qint64 OldestFeed = 0;
  /// No upload that has begun can go on.
  void ForgetUploads() { _uploads.clear(); }
  /// Addresses of contents that were given before are no longer good.
  void ExpireAddresses() { ++_addressAge; }

 private:
  struct Upload {
    QString Parent;
    QString Name;
    QString Conflict;
    FilePath File;
    qint64 Received = 0;
    QString Finished;  // The id of what it became.
  };
  struct Refusal {
    int Status;
    const char* Code;
  };

  HttpResponse answer(const HttpRequest& request, const QString& base);
  std::optional<HttpResponse> refuseStranger(const HttpRequest& request) const;
  HttpResponse route(const HttpRequest& request, const QString& path, const QMap<QString, QString>& options);
  HttpResponse onItem(const HttpRequest& request, Item* item, const QString& action,
                      const QMap<QString, QString>& options);
  HttpResponse onNewItem(const HttpRequest& request, Item& parent, const QString& name, const QString& action);
  HttpResponse children(const Item& folder, const QMap<QString, QString>& options);
  HttpResponse feed(const Item& top, const QString& token, const QMap<QString, QString>& options);
  std::optional<HttpResponse> answerOfSites(const QString& path, const QMap<QString, QString>& options);

  // The older interface of a site (SiteInterface.cpp).

  HttpResponse answerOfSite(const HttpRequest& request, const Site& site, const QString& call);
  HttpResponse answerOfList(const Site& site, const Library& library, const QString& rest,
                            const QMap<QString, QString>& options);
  JsonObject describeForSite(const Item& item, const Site& site, const Library& library, const QString& expand,
                             const QString& prefix);
  HttpResponse copy(const Item& item, const Ivra::Json& body);
  HttpResponse change(Item& item, const Ivra::Json& body);
  HttpResponse serveContent(const HttpRequest& request);
  HttpUpload receiveSlice(const HttpRequest& request);
  HttpResponse finishSlice(const QString& id, const HttpRequest& request, const QByteArray& slice);
  void speakTls(QTcpSocket* socket);

  std::optional<Fault> faultOf(const HttpRequest& request);
  HttpResponse withFault(const HttpRequest& request, const std::function<HttpResponse()>& answer);

  Library libraryOf(const QString& driveId) const;
  Site* siteAt(const QUrl& address);
  Ivra::Json describe(const Library& library, bool withRoot);
  Item& add(QString parent, const QString& name, bool isFolder);
  Item* child(const Item& folder, const QString& name);
  Item* resolve(const QString& id, const QString& path);
  /// The id of an item that may take the name, or the refusal. `conflict` is "fail", "replace" or "rename".
  std::variant<QString, Refusal> makeRoom(const Item& parent, QString& name, const QString& conflict, bool isFolder);
  void touch(Item& item);
  qint64 sizeOf(const Item& item) const;
  QDateTime now() const;
  Ivra::Json describe(const Item& item, const QMap<QString, QString>& options = {});
  /// The name by which sites know an item.
  static QString uniqueIdOf(const Item& item);
  /// "/sites/Fair/Documents/a.png"
  QString pathOf(const Item& item) const;
  QString linkTo(const QString& path, const QString& skip) const;

  QTemporaryDir _uploaded;
  QHash<QString, Item> _items;
  Library _own;
  std::vector<Site> _sites;
  std::map<QString, HttpServer::Handler> _others;
  QString _base;                // Of the interface that answers now.
  std::vector<QString> _order;  // Of creation.
  QMap<QString, Upload> _uploads;
  QMap<QString, QString> _copies;  // The new item's id by the monitor's name; empty for a failed one.
  QMap<QString, int> _askedCopies;
  qint64 _changes = 0;
  int _addressAge = 0;
  int _lastId = 0;
  std::vector<std::pair<QString, std::vector<Fault>>> _faults;
  std::optional<std::pair<int, Fault>> _later;
  QStringList _log;
  // They end first, with the connections that use all this.
  HttpServer _server;
  HttpServer _contents;  // Another port is another origin.
};

}  // namespace Ivra::Testing
