#pragma once
#include <QTemporaryDir>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Support/HttpServer.h"

namespace Ivra::Testing {

/// A drive behind the interface of Microsoft Graph, on loopback. It keeps a real tree, and is as strict and as awkward
/// as the service: small pages, links that tell nothing, contents on another origin, names that ignore letter case.
/// Another program can use it as the real one, through `ProxyAddress()`.
class GraphServer {
 public:
  struct Item {
    QString Id;
    QString Name;
    QString ParentId;
    bool IsFolder = false;
    QByteArray Content;          ///< Of a file that lies on no disk.
    FilePath File;               ///< Else its content's place.
    std::optional<qint64> Size;  ///< What listings say, where that is not the truth.
    QDateTime Modified;
    bool IsDeleted = false;
    qint64 ChangedAt = 0;  ///< Counts changes.
    std::vector<QString> Children;
  };

  /// What goes wrong with one request.
  struct Fault {
    int Status = 0;  ///< Refuses with this. 0 does what was asked, and loses the answer.
    QByteArray RetryAfter = {};
    bool IsSilent = false;                ///< The answer never ends.
    std::optional<qint64> SendOnly = {};  ///< Of a content.
  };

  GraphServer();

  /// Of the service: ends in "/v1.0".
  QString Address() const { return _server.Address("/v1.0").toString(); }
  /// For `HTTPS_PROXY`: whatever host is asked for, this drive answers.
  QString ProxyAddress() const { return _server.Address("").toString(); }

  /// Both give the new item's id. Without a parent it lies in the root folder.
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
  /// "GET /drives/d1/root" and so on, since the last call. Contents count as "CONTENT", uploads as "SLICE".
  QStringList TakeLog() { return std::exchange(_log, {}); }

  int PageSize = 3;
  /// As the service does now and then. Some clients take such a page for the last.
  bool HasEmptyPages = true;
  /// The only one that is accepted.
  QByteArray Token = "t";
  qint64 Quota = std::numeric_limits<qint64>::max();
  /// How far this clock is ahead of ours.
  int ClockAheadSeconds = 0;
  /// How often a copy is still under way when it is asked for.
  int CopiesLast = 0;
  /// Feeds that began before this change are too old.
  qint64 OldestFeed = 0;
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

  HttpResponse answer(const HttpRequest& request);
  HttpResponse route(const HttpRequest& request, const QString& path, const QMap<QString, QString>& options);
  HttpResponse onItem(const HttpRequest& request, Item* item, const QString& action,
                      const QMap<QString, QString>& options);
  HttpResponse onNewItem(const HttpRequest& request, Item& parent, const QString& name, const QString& action);
  HttpResponse children(const Item& folder, const QMap<QString, QString>& options);
  HttpResponse feed(const QString& token, const QMap<QString, QString>& options);
  HttpResponse copy(const Item& item, const Ivra::Json& body);
  HttpResponse change(Item& item, const Ivra::Json& body);
  HttpResponse serveContent(const HttpRequest& request);
  HttpUpload receiveSlice(const HttpRequest& request);
  HttpResponse finishSlice(const QString& id, const HttpRequest& request, const QByteArray& slice);
  void speakTls(QTcpSocket* socket);

  std::optional<Fault> faultOf(const HttpRequest& request);
  HttpResponse withFault(const HttpRequest& request, const std::function<HttpResponse()>& answer);

  Item& add(const QString& parent, const QString& name, bool isFolder);
  Item* child(const Item& folder, const QString& name);
  Item* resolve(const QString& id, const QString& path);
  /// The id of an item that may take the name, or the refusal. `conflict` is "fail", "replace" or "rename".
  std::variant<QString, Refusal> makeRoom(const Item& parent, QString& name, const QString& conflict, bool isFolder);
  void touch(Item& item);
  qint64 sizeOf(const Item& item) const;
  QDateTime now() const;
  Ivra::Json describe(const Item& item, bool withChildren = false);
  QString linkTo(const QString& path, const QString& skip) const;

  QTemporaryDir _uploaded;
  QHash<QString, Item> _items;
  std::vector<QString> _order;  // Of creation.
  QMap<QString, Upload> _uploads;
  QMap<QString, QString> _copies;  // The new item's id by the monitor's name; empty for a failed one.
  QMap<QString, int> _askedCopies;
  qint64 _changes = 0;
  int _addressAge = 0;
  int _lastId = 0;
  std::vector<std::pair<QString, std::vector<Fault>>> _faults;
  QStringList _log;
  // They end first, with the connections that use all this.
  HttpServer _server;
  HttpServer _contents;  // Another port is another origin.
};

}  // namespace Ivra::Testing
