#include "Support/Cloud/GraphServer.h"

#include <unistd.h>
#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>
#include <QUrlQuery>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/Cloud/TlsIdentity.h"

namespace Ivra::Testing {
namespace {

constexpr auto OwnDrive = "d1";
constexpr auto NoDate = "0001-01-01T00:00:00-08:00";
constexpr qint64 SliceUnit = 327'680;
constexpr auto ConflictKey = "@microsoft.graph.conflictBehavior";

HttpResponse answerOf(const Json& body, int status = 200) {
  return {.Status = status, .Body = PrintJson(body), .Headers = {{"Content-Type", "application/json"}}};
}

HttpResponse refuse(int status, const QString& code, const QString& message = "Refused.") {
  return answerOf(JsonObject{{"error", JsonObject{{"code", code}, {"message", message}}}}, status);
}

HttpResponse unknown() { return refuse(400, "invalidRequest", "The test cloud does not know this request."); }

QString decoded(const QString& text) { return QUrl::fromPercentEncoding(text.toUtf8()); }

/// rclone signs every request, also those that lead elsewhere.
bool isSignedByMistake(const HttpRequest& request) {
  return request.Headers.contains("authorization") && !request.Headers["user-agent"].startsWith("rclone");
}

}  // namespace

GraphServer::GraphServer() {
  _own = {OwnDrive, "Documents", "root", _server.Address("/personal/Documents"), now()};
  Item& root = _items["root"];
  root = {.Id = "root", .Name = "root", .DriveId = OwnDrive, .IsFolder = true, .Modified = now()};
  _order.push_back("root");
  touch(root);
  _server.Route("/v1.0/*", [this](const HttpRequest& request) {
    return withFault(request, [&] { return answer(request, "/v1.0"); });
  });
  _server.Route("/sites/*", [this](const HttpRequest& request) {
    return withFault(request, [&]() -> HttpResponse {
      const QString path = request.Url.path(QUrl::FullyEncoded);
      Site* const site = siteAt(request.Url);
      const qsizetype api = path.indexOf("/_api/");
      if (!site || api < 0) return {.Status = 404};
      const QString base = path.left(api) + "/_api/v2.0";
      return path.startsWith(base) ? answer(request, base) : answerOfSite(request, *site, path.mid(api + 6));
    });
  });
  _server.RouteSocket("/*", [this](const HttpRequest& request, QTcpSocket* socket) {
    if (request.Method == "CONNECT") return speakTls(socket);
    socket->abort();
    socket->deleteLater();
  });
  _contents.Route("/content/*", [this](const HttpRequest& request) {
    return withFault(request, [&] { return serveContent(request); });
  });
  _contents.Route("/monitor/*", [this](const HttpRequest& request) {
    const QString name = request.Url.path().section('/', -1);
    if (_askedCopies[name]++ < CopiesLast) return answerOf(JsonObject{{"status", "inProgress"}}, 202);
    const QString id = _copies.value(name);
    if (id.isEmpty()) return answerOf(JsonObject{{"status", "failed"}, {"message", "The name is taken."}});
    return answerOf(JsonObject{{"status", "completed"}, {"resourceId", id}});
  });
  _contents.RouteUpload("/upload/*", [this](const HttpRequest& request) { return receiveSlice(request); });
}

// The tree

QDateTime GraphServer::now() const { return QDateTime::currentDateTimeUtc().addSecs(ClockAheadSeconds); }

void GraphServer::touch(Item& item) { item.ChangedAt = ++_changes; }

GraphServer::Site& GraphServer::AddSite(const QString& name, const QString& groupId) {
  const QString id = "site" + QString::number(_sites.size() + 1);
  const QString path = "/sites/" + QString::fromLatin1(QUrl::toPercentEncoding(name));
  Site& site = _sites.emplace_back(
      Site{id, name, QUrl::fromEncoded((_server.Address("").toString() + path).toUtf8()), groupId, {}});
  AddLibrary(site, "Documents");
  return site;
}

GraphServer::Library GraphServer::AddLibrary(Site& site, const QString& name) {
  const QString drive = "d" + QString::number(++_lastId + 1), root = drive + "!root";
  const QByteArray address = site.Address.toEncoded() + '/' + QUrl::toPercentEncoding(name);
  _items[root] = {.Id = root, .Name = "root", .DriveId = drive, .IsFolder = true, .Modified = now()};
  _order.push_back(root);
  touch(_items[root]);
  return site.Libraries.emplace_back(
      Library{drive, name, root, QUrl::fromEncoded(address), now().addSecs(qint64(site.Libraries.size()))});
}

GraphServer::Library GraphServer::libraryOf(const QString& driveId) const {
  for (const Site& site : _sites)
    for (const Library& library : site.Libraries)
      if (library.DriveId == driveId) return library;
  return driveId == _own.DriveId ? _own : Library();
}

GraphServer::Site* GraphServer::siteAt(const QUrl& address) {
  for (Site& site : _sites)
    if ((address.path() + '/').startsWith(site.Address.path() + '/', Qt::CaseInsensitive)) return &site;
  return nullptr;
}

QString GraphServer::pathOf(const Item& item) const {
  if (item.ParentId.isEmpty()) return libraryOf(item.DriveId).Address.path();
  return pathOf(_items[item.ParentId]) + '/' + item.Name;
}

/// The parent's id may be that of an item itself, which moves as others come.
GraphServer::Item& GraphServer::add(QString parent, const QString& name, bool isFolder) {
  const QString drive = _items[parent].DriveId, id = QString("%1!%2").arg(drive).arg(++_lastId);
  _items[parent].Children.push_back(id);
  _order.push_back(id);
  Item& item = _items[id];
  item = {.Id = id, .Name = name, .ParentId = parent, .DriveId = drive, .IsFolder = isFolder, .Modified = now()};
  touch(item);
  return item;
}

QString GraphServer::AddFolder(const QString& name, const QString& parent) { return add(parent, name, true).Id; }

QString GraphServer::AddFile(const QString& name, QByteArray content, const QString& parent) {
  Item& item = add(parent, name, false);
  item.Content = std::move(content);
  return item.Id;
}

void GraphServer::AddTree(const FilePath& folder, const QString& parent) {
  for (const Disk::Entry& entry : Disk::List(folder)) {
    const QString id = add(parent, entry.Path.Name(), entry.IsFolder).Id;
    _items[id].Modified = entry.Modified().toUTC();
    if (entry.IsFolder)
      AddTree(entry.Path, id);
    else
      _items[id].File = entry.Path;
  }
}

GraphServer::Item* GraphServer::child(const Item& folder, const QString& name) {
  for (const QString& id : folder.Children)
    if (Item& item = _items[id]; item.Name.compare(name, Qt::CaseInsensitive) == 0) return &item;
  return nullptr;
}

GraphServer::Item* GraphServer::resolve(const QString& id, const QString& path) {
  if (!_items.contains(id) || _items[id].IsDeleted) return nullptr;
  Item* item = &_items[id];
  for (const QString& name : path.split('/', Qt::SkipEmptyParts))
    if (item) item = child(*item, decoded(name));
  return item;
}

GraphServer::Item* GraphServer::Find(const QString& path) {
  QStringList names = path.split('/');
  for (QString& name : names) name = QString::fromLatin1(QUrl::toPercentEncoding(name));
  return resolve("root", names.join('/'));
}

void GraphServer::Delete(const QString& id) {
  Item& item = _items[id];
  std::erase(_items[item.ParentId].Children, id);
  const auto forget = [this](Item& gone, const auto& self) -> void {
    gone.IsDeleted = true;
    for (const QString& below : gone.Children) self(_items[below], self);
  };
  forget(item, forget);
  touch(item);
}

QByteArray GraphServer::ContentOf(const Item& item) const {
  return item.File.IsEmpty() ? item.Content : Disk::ReadAll(item.File);
}

qint64 GraphServer::sizeOf(const Item& item) const {
  if (item.Size) return *item.Size;
  return item.File.IsEmpty() ? item.Content.size() : Disk::Stat(item.File).value_or(Disk::Entry()).Size;
}

QString GraphServer::Tree() const {
  QStringList paths;
  const auto walk = [&](const Item& folder, const QString& prefix, const auto& self) -> void {
    for (const QString& id : folder.Children) {
      const Item& item = _items[id];
      paths.append(prefix + item.Name + (item.IsFolder ? "/" : ""));
      self(item, prefix + item.Name + '/', self);
    }
  };
  walk(_items["root"], {}, walk);
  paths.sort();
  return paths.join(' ');
}

std::variant<QString, GraphServer::Refusal> GraphServer::makeRoom(const Item& parent, QString& name,
                                                                  const QString& conflict, bool isFolder) {
  const Item* holder = child(parent, name);
  if (!holder) return QString();
  if (conflict == "replace" && holder->IsFolder == isFolder) return holder->Id;
  if (conflict != "rename") return Refusal{409, "nameAlreadyExists"};
  const QString stem = StemOf(name), extension = ExtensionOf(name);
  for (int number = 1; child(parent, name); ++number) name = stem + ' ' + QString::number(number) + extension;
  return QString();
}

// Answers

QString GraphServer::linkTo(const QString& path, const QString& skip) const {
  return _server.Address("").toString() + _base + path + (path.contains('?') ? '&' : '?') +
         "$skiptoken=" + QUrl::toPercentEncoding(skip);
}

Json GraphServer::describe(const Library& library, bool withRoot) {
  JsonObject json{{"id", library.DriveId},
                  {"name", library.Name},
                  {"driveType", library.DriveId == OwnDrive ? "business" : "documentLibrary"},
                  {"createdDateTime", library.Created.toString(Qt::ISODate)},
                  {"webUrl", QString::fromLatin1(library.Address.toEncoded())}};
  if (withRoot) json.Set("root", describe(_items[library.RootId]));
  return json;
}

Json GraphServer::describe(const Item& item, const QMap<QString, QString>& options) {
  const QString parentId = item.ParentId;
  JsonObject json{{"id", item.Id}};
  if (item.IsDeleted) {
    json.Set("deleted", JsonObject{{"state", "deleted"}});
    return json;
  }
  json.Set("name", item.Name);
  const QDateTime& created = item.Created.isValid() ? item.Created : item.Modified;
  json.Set("createdDateTime", item.ParentId.isEmpty() ? QString(NoDate) : created.toString(Qt::ISODate));
  json.Set("lastModifiedDateTime", item.Modified.toString(Qt::ISODate));
  json.Set("webUrl", _server.Address("").toString() + QString::fromLatin1(QUrl::toPercentEncoding(pathOf(item), "/")));
  if (item.IsCreatedByTeams)
    json.Set("createdBy", JsonObject{{"application", JsonObject{{"displayName", "Microsoft Teams"}}}});
  if (options.value("$expand") == "sharepointIds")
    json.Set("sharepointIds", JsonObject{{"listItemUniqueId", uniqueIdOf(item)}});
  json.Set("size", sizeOf(item));
  json.Set("eTag", QString("\"%1,%2\"").arg(item.Id).arg(item.ChangedAt));
  json.Set("parentReference", parentId.isEmpty() ? JsonObject{{"driveId", item.DriveId}}
                                                 : JsonObject{{"driveId", item.DriveId}, {"id", parentId}});
  if (item.IsFolder)
    json.Set("folder", JsonObject{{"childCount", qint64(item.Children.size())}});
  else
    json.Set("file", JsonObject{{"mimeType", "application/octet-stream"}});
  if (options.value("$expand") == "children") {
    const Json page = ParseJson(children(item, {}).Body);
    json.Set("children", page["value"]);
    if (const Json& next = page["@odata.nextLink"]; !next.IsNull()) json.Set("children@odata.nextLink", next);
  }
  return json;
}

/// "12" goes on with the 12th; "-12" too, after a page without anything.
HttpResponse GraphServer::children(const Item& folder, const QMap<QString, QString>& options) {
  const QString skip = options.value("$skiptoken", "0");
  const QString path = "/drives/" + folder.DriveId + "/items/" + QUrl::toPercentEncoding(folder.Id) + "/children";
  const size_t start = skip.startsWith('-') ? skip.mid(1).toULong() : skip.toULong();
  JsonArray page;
  size_t next = start;
  if (!skip.startsWith('-'))
    for (; next < folder.Children.size() && next - start < size_t(PageSize); ++next)
      page.append(describe(_items[folder.Children[next]]));
  JsonObject json{{"value", page}};
  if (next < folder.Children.size() || skip.startsWith('-'))
    json.Set("@odata.nextLink", linkTo(path, (skip == "0" && HasEmptyPages ? "-" : "") + QString::number(next)));
  return answerOf(json);
}

HttpResponse GraphServer::feed(const Item& top, const QString& token, const QMap<QString, QString>& options) {
  const auto isBelow = [&](const Item& item) {
    const Item* each = &item;
    while (each->Id != top.Id && !each->ParentId.isEmpty()) each = &_items[each->ParentId];
    return each->Id == top.Id;
  };
  // A token holds "=", and a page's mark the first token and where to go on.
  const QStringList mark = options.value("$skiptoken").split('|');
  const qint64 since = (mark.size() == 2 ? mark[0] : token).section('=', 1).toLongLong();
  if (since > 0 && since < OldestFeed) return refuse(410, "resyncRequired");
  JsonArray page;
  const size_t start = mark.size() == 2 ? mark[1].toULong() : 0;
  size_t next = start;
  for (; next < _order.size() && page.size() < PageSize; ++next) {
    const Item& item = _items[_order[next]];
    if (!isBelow(item)) continue;
    if (item.ChangedAt <= since || (item.IsDeleted && since == 0)) continue;
    if (start == 0 && page.isEmpty() && !item.IsDeleted && since > 0) {  // One comes twice, and first as it was.
      Item before = item;
      before.Name = "before-" + item.Name;
      page.append(describe(before, options));
    }
    page.append(describe(item, options));
  }
  const QString path = "/drives/" + top.DriveId + "/items/" + QUrl::toPercentEncoding(top.Id) + "/delta";
  const QString address = _server.Address("").toString() + _base + path;
  JsonObject json{{"value", page}};
  const QString newToken = "Mzs=" + QString::number(_changes);
  if (next < _order.size())
    json.Set("@odata.nextLink", linkTo(path, "Mzs=" + QString::number(since) + '|' + QString::number(next)));
  else if (_changes % 3 == 0)
    json.Set("@odata.deltaLink", address + "(token='" + newToken + "')");
  else if (_changes % 3 == 1)
    json.Set("@odata.deltaLink", address + "?token=" + newToken + "&$top=5");
  else
    json.Set("@odata.deltaLink", address + "?(token='" + newToken + "')");
  return answerOf(json);
}

std::optional<HttpResponse> GraphServer::refuseStranger(const HttpRequest& request) const {
  if (request.Headers["authorization"] == "Basic " + QByteArray("ada:pass").toBase64()) return std::nullopt;
  const QByteArray token = request.Headers["authorization"].mid(7);
  const bool isBearer = request.Headers["authorization"].toLower().startsWith("bearer ");
  if (isBearer && (token == Token || (IsVouchedFor && IsVouchedFor(token)))) return std::nullopt;
  return refuse(401, "InvalidAuthenticationToken");
}

HttpResponse GraphServer::answer(const HttpRequest& request, const QString& base) {
  _base = base;
  const QString path = request.Url.path(QUrl::FullyEncoded).mid(base.size());
  _log.append(request.Method + ' ' + decoded(path));
  if (const auto refusal = refuseStranger(request)) return *refusal;
  for (const auto& [served, handler] : _others)
    if (path == served || (served.endsWith('*') && path.startsWith(served.chopped(1)))) return handler(request);

  static const QStringList known{"$expand", "$top", "$skiptoken", "$select", "format", "search", "token", ConflictKey};
  QMap<QString, QString> options;
  for (const auto& [name, value] : QUrlQuery(request.Url).queryItems(QUrl::FullyEncoded)) {
    const QString option = decoded(name);
    if (options.contains(option) || (!known.contains(option) && !option.startsWith("(token")))
      return refuse(400, "invalidRequest", "The option " + option + " is unknown or given twice.");
    options[option] = decoded(value);
  }
  return route(request, path, options);
}

/// What is asked of sites, groups and the organization.
std::optional<HttpResponse> GraphServer::answerOfSites(const QString& path, const QMap<QString, QString>& options) {
  const auto describeSite = [](const Site& site) {
    return JsonObject{
        {"id", site.Id}, {"displayName", site.Name}, {"webUrl", QString::fromLatin1(site.Address.toEncoded())}};
  };
  const bool withRoot = options.value("$expand") == "root";
  if (path == "/sites") {
    JsonArray found;
    for (const Site& site : _sites)
      if (site.Name.contains(options.value("search"), Qt::CaseInsensitive)) found.append(describeSite(site));
    return answerOf(JsonObject{{"value", found}, {"@odata.nextLink", linkTo("/sites", "1")}});
  }
  if (path == "/organization") {
    const bool isNamed = !OrganizationName.isEmpty();
    const JsonObject organization{{"id", "o1"}, {"displayName", OrganizationName}};
    return answerOf(JsonObject{{"value", isNamed ? JsonArray{organization} : JsonArray()}});
  }
  for (const Site& site : _sites) {
    const QString own = "/sites/" + site.Id, group = "/groups/" + site.GroupId;
    if (decoded(path) == "/sites/" + site.Address.host() + ":" + site.Address.path() || path == group + "/sites/root")
      return answerOf(describeSite(site));
    if (path == own + "/drive" || path == group + "/drive") return answerOf(describe(site.Libraries[0], withRoot));
    if (path == own + "/drives") {
      JsonArray drives;
      for (const Library& library : site.Libraries) drives.append(describe(library, withRoot));
      return answerOf(JsonObject{{"value", drives}});
    }
  }
  return std::nullopt;
}

HttpResponse GraphServer::route(const HttpRequest& request, const QString& path,
                                const QMap<QString, QString>& options) {
  static const QRegularExpression item("^/drives/([^/]+)/(?:items/([^/:]+)|root)(?::/([^:]*):?)?(?:/(.+))?$");
  static const QRegularExpression groupItem("^/groups/([^/]+)/drive/root:/([^:]*):?$");
  static const QRegularExpression appData("^/me/drive/special/approot:/([^/:]+):/content$");
  const bool withRoot = options.value("$expand") == "root";
  if (path == "/me/drive") return answerOf(describe(_own, withRoot));
  if (const Library library = libraryOf(path.section('/', 2)); path.startsWith("/drives/") && !library.RootId.isEmpty())
    return answerOf(describe(library, withRoot));
  if (const auto answer = answerOfSites(path, options)) return *answer;
  if (const auto match = groupItem.match(path); match.hasMatch())
    for (const Site& site : _sites)
      if (site.GroupId == match.captured(1))
        return onItem(request, resolve(site.Libraries[0].RootId, match.captured(2)), {}, options);

  if (const auto match = appData.match(path); match.hasMatch()) {
    Item* folder = Find("Apps");
    if (!folder) folder = &add("root", "Apps", true);
    const QString name = match.captured(1);
    if (request.Method == "PUT") return onNewItem(request, *folder, decoded(name), "content");
    return onItem(request, resolve(folder->Id, name), "content", options);
  }
  const auto match = item.match(path);
  const QString root = match.hasMatch() ? libraryOf(match.captured(1)).RootId : QString();
  if (root.isEmpty()) return match.hasMatch() ? refuse(404, "itemNotFound") : unknown();
  const QString given = decoded(match.captured(2)), id = given.isEmpty() || given == "root" ? root : given;
  if (_items.contains(id) && _items[id].DriveId != match.captured(1)) return refuse(404, "itemNotFound");
  const QString below = match.captured(3), action = match.captured(4);
  Item* const found = resolve(id, below);
  const bool isNew = (request.Method == "PUT" && action == "content") || action == "createUploadSession";
  if (isNew && !below.isEmpty()) {
    Item* const parent = resolve(id, below.section('/', 0, -2));
    return parent ? onNewItem(request, *parent, decoded(below.section('/', -1)), action) : refuse(404, "itemNotFound");
  }
  return onItem(request, found, action, options);
}

HttpResponse GraphServer::onItem(const HttpRequest& request, Item* item, const QString& action,
                                 const QMap<QString, QString>& options) {
  if (!item) return refuse(404, "itemNotFound");
  const Json body = TryParseJson(request.Body).value_or(Json());
  if (action.isEmpty() && request.Method == "GET") return answerOf(describe(*item, options));
  if (action.isEmpty() && request.Method == "PATCH") return change(*item, body);
  if (action.isEmpty() && request.Method == "DELETE") {
    Delete(item->Id);
    return {.Status = 204};
  }
  if (action == "copy" && request.Method == "POST") return copy(*item, body);
  if (action == "children" && request.Method == "GET") return children(*item, options);
  if (action == "children" && request.Method == "POST") {
    QString name = body["name"].ToText();
    const auto room = makeRoom(*item, name, body[ConflictKey].ToText(), /*isFolder=*/true);
    if (const auto* refusal = std::get_if<Refusal>(&room)) return refuse(refusal->Status, refusal->Code);
    const QString old = std::get<QString>(room);
    return answerOf(describe(old.isEmpty() ? add(item->Id, name, true) : _items[old]), 201);
  }
  static const QRegularExpression withToken(R"(^(?:oneDrive\.)?delta\(token=(?:null|'(.*)')\)$)");
  if (const auto match = withToken.match(decoded(action)); match.hasMatch())
    return feed(*item, match.captured(1), options);
  if (action == "delta") return feed(*item, options.value("token"), options);
  if (action == "content" && request.Method == "GET") {
    const QString format = options.contains("format") ? "?format=" + options["format"] : QString();
    const QUrl address = _contents.Address("/content/" + QString::number(_addressAge) + '/');
    return {.Status = 302,
            .Headers = {{"Location", (address.toString() + QUrl::toPercentEncoding(item->Id) + format).toUtf8()}}};
  }
  if (action == "thumbnails/0/large/content") {
    const QImage picture = QImage::fromData(ContentOf(*item));
    if (picture.isNull()) return {.Body = "thumbnail of " + item->Name.toUtf8()};
    QBuffer bytes;
    picture.scaled(800, 800, Qt::KeepAspectRatio, Qt::SmoothTransformation).save(&bytes, "JPEG");
    return {.Body = bytes.data(), .Headers = {{"Content-Type", "image/jpeg"}}};
  }
  return unknown();
}

HttpResponse GraphServer::change(Item& item, const Json& body) {
  const QString newParent = body["parentReference"]["id"].ToText();
  if (!newParent.isEmpty() && newParent != item.ParentId) {
    if (!_items.contains(newParent)) return refuse(404, "itemNotFound");
    std::erase(_items[item.ParentId].Children, item.Id);
    _items[newParent].Children.push_back(item.Id);
    item.ParentId = newParent;
  }
  if (const QString* name = body["name"].AsString()) {
    const Item* holder = child(_items[item.ParentId], *name);
    if (holder && holder != &item) return refuse(409, "nameAlreadyExists");
    item.Name = *name;
  }
  if (const auto date = TryFromJson<QDateTime>(body["fileSystemInfo"]["lastModifiedDateTime"]))
    item.Modified = date->toUTC();
  touch(item);
  return answerOf(describe(item));
}

HttpResponse GraphServer::copy(const Item& item, const Json& body) {
  const QString parent = body["parentReference"]["id"].ToText();
  if (!_items.contains(parent)) return refuse(404, "itemNotFound");
  const QString monitor = QString::number(_copies.size() + 1);
  const Item source = item;
  QString& made = _copies[monitor];
  if (!child(_items[parent], body["name"].ToText())) {
    Item& target = add(parent, body["name"].ToText(), false);
    target.Content = source.Content;
    target.File = source.File;
    made = target.Id;
  }
  return {.Status = 202, .Headers = {{"Location", _contents.Address("/monitor/" + monitor).toEncoded()}}};
}

HttpResponse GraphServer::onNewItem(const HttpRequest& request, Item& parent, const QString& wanted,
                                    const QString& action) {
  QString name = wanted;
  const auto refusalOf = [](const Refusal& refusal) { return refuse(refusal.Status, refusal.Code); };
  if (name.contains(QRegularExpression(R"([*:<>?|"\\])"))) return refuse(400, "invalidRequest", "The name is invalid.");
  if (const QByteArray version = request.Headers["if-match"]; !version.isEmpty()) {
    const Item* const old = child(parent, name);
    if (!KnowsVersions || !old || describe(*old)["eTag"].ToText() != version) return refuse(412, "resourceModified");
  }
  if (action == "content") {
    if (request.Body.size() > Quota) return refuse(507, "quotaLimitReached");
    const QString wish = QUrlQuery(request.Url).queryItemValue(ConflictKey);
    const auto room = makeRoom(parent, name, wish.isEmpty() ? "replace" : wish, /*isFolder=*/false);
    if (const auto* refusal = std::get_if<Refusal>(&room)) return refusalOf(*refusal);
    const QString old = std::get<QString>(room);
    Item& item = old.isEmpty() ? add(parent.Id, name, false) : _items[old];
    item.Content = request.Body;
    item.File = FilePath();
    item.Modified = now();
    touch(item);
    return answerOf(describe(item), 201);
  }
  const QString given = ParseJson(request.Body)["item"][ConflictKey].ToText();
  const QString conflict = given.isEmpty() ? "replace" : given;
  const auto room = makeRoom(parent, name, conflict, /*isFolder=*/false);
  if (const auto* refusal = std::get_if<Refusal>(&room)) return refusalOf(*refusal);
  const QString id = QString::number(_uploads.size() + 1);
  _uploads[id] = {.Parent = parent.Id, .Name = wanted, .Conflict = conflict, .File = FilePath(_uploaded.filePath(id))};
  return answerOf(JsonObject{{"uploadUrl", _contents.Address("/upload/" + id).toString()}});
}

// The other origin

HttpResponse GraphServer::serveContent(const HttpRequest& request) {
  _log.append("CONTENT " + request.Headers["range"]);
  if (isSignedByMistake(request)) return refuse(401, "unauthenticated");
  if (request.Url.path().section('/', 2, 2).toInt() != _addressAge) return refuse(403, "accessDenied");
  const QString id = decoded(request.Url.path(QUrl::FullyEncoded).section('/', 3));
  if (!_items.contains(id) || _items[id].IsDeleted) return refuse(404, "itemNotFound");
  const Item& item = _items[id];
  if (request.Url.hasQuery()) return {.Body = "%PDF of " + item.Name.toUtf8()};

  const QByteArray tag = '"' + QByteArray::number(item.ChangedAt) + '"';
  HttpResponse response{
      .Headers = {{"ETag", tag},
                  {"Accept-Ranges", "bytes"},
                  {"Content-Type",
                   QMimeDatabase().mimeTypeForFile(item.Name, QMimeDatabase::MatchExtension).name().toLatin1()}}};
  if (request.Headers.contains("if-match") && request.Headers["if-match"] != tag) return {.Status = 412};
  if (item.File.IsEmpty()) {
    const auto buffer = std::make_shared<QBuffer>();
    buffer->setData(item.Content);
    response.Content = buffer;
  } else {
    response.Content = std::make_shared<QFile>(item.File.ToString());
  }
  response.Content->open(QIODevice::ReadOnly);
  static const QRegularExpression form("^bytes=(\\d+)-(\\d*)$");
  if (const auto range = form.match(request.Headers["range"]); range.hasMatch()) {
    const qint64 size = response.Content->size(), start = range.captured(1).toLongLong();
    if (start >= size && size > 0) return {.Status = 416};
    const qint64 end = range.captured(2).isEmpty() ? size - 1 : std::min(range.captured(2).toLongLong(), size - 1);
    response.Status = 206;
    response.Content->seek(start);
    response.Headers["Content-Length"] = QByteArray::number(end - start + 1);
    response.Headers["Content-Range"] = QString("bytes %1-%2/%3").arg(start).arg(end).arg(size).toLatin1();
  }
  return response;
}

HttpUpload GraphServer::receiveSlice(const HttpRequest& request) {
  const auto slice = std::make_shared<QByteArray>();
  return {.Receive = [slice](const QByteArray& piece) { *slice += piece; },
          .Answer =
              [this, request, slice] {
                return withFault(request,
                                 [&] { return finishSlice(request.Url.path().section('/', -1), request, *slice); });
              }};
}

HttpResponse GraphServer::finishSlice(const QString& id, const HttpRequest& request, const QByteArray& slice) {
  _log.append("SLICE " + request.Headers["content-range"]);
  if (isSignedByMistake(request)) return refuse(401, "unauthenticated");
  if (!_uploads.contains(id) || !_uploads[id].Finished.isEmpty()) return refuse(404, "itemNotFound");
  Upload& upload = _uploads[id];
  const auto missing = [&] {
    return answerOf(JsonObject{{"nextExpectedRanges", JsonArray{QString::number(upload.Received) + '-'}}}, 202);
  };
  if (request.Method == "GET") {
    HttpResponse response = missing();
    response.Status = 200;
    return response;
  }
  static const QRegularExpression form("^bytes (\\d+)-(\\d+)/(\\d+)$");
  const auto range = form.match(request.Headers["content-range"]);
  const qint64 start = range.captured(1).toLongLong(), end = range.captured(2).toLongLong() + 1,
               size = range.captured(3).toLongLong();
  if (!range.hasMatch() || size == 0 || slice.size() != end - start) return refuse(400, "invalidRequest");
  if (start != upload.Received) return refuse(416, "invalidRange");
  if (end < size && slice.size() % SliceUnit != 0) return refuse(400, "invalidRequest", "Slices have a unit.");
  if (size > Quota) return refuse(507, "quotaLimitReached");
  QFile file(upload.File.ToString());
  if (!file.open(QIODevice::Append) || file.write(slice) != slice.size()) return refuse(500, "generalException");
  file.close();
  upload.Received = end;
  if (end < size) return missing();

  QString name = upload.Name;
  const auto room = makeRoom(_items[upload.Parent], name, upload.Conflict, /*isFolder=*/false);
  if (const auto* refusal = std::get_if<Refusal>(&room)) return refuse(refusal->Status, refusal->Code);
  const QString old = std::get<QString>(room);
  Item& item = old.isEmpty() ? add(upload.Parent, name, false) : _items[old];
  item.File = upload.File;
  item.Modified = now();
  touch(item);
  upload.Finished = item.Id;
  return answerOf(describe(item), old.isEmpty() ? 201 : 200);
}

void GraphServer::speakTls(QTcpSocket* socket) {
  socket->readAll();
  socket->write("HTTP/1.1 200 OK\r\n\r\n");
  socket->flush();
  auto* const secure = new QSslSocket;
  const int descriptor = dup(static_cast<int>(socket->socketDescriptor()));
  socket->abort();
  socket->deleteLater();
  secure->setSocketDescriptor(descriptor);
  secure->setPrivateKey(QSslKey(TlsPrivateKey, QSsl::Ec));
  secure->setLocalCertificate(QSslCertificate(TlsCertificate));
  secure->startServerEncryption();
  _server.Serve(secure);
}

// Faults

void GraphServer::Fail(const QString& request, std::vector<Fault> faults) {
  _faults.emplace_back(request, std::move(faults));
}

std::optional<GraphServer::Fault> GraphServer::faultOf(const HttpRequest& request) {
  if (_later && _later->first-- == 0) return std::exchange(_later, std::nullopt)->second;
  const QString line = request.Method + ' ' + decoded(request.Url.toString(QUrl::FullyEncoded));
  for (auto& [part, faults] : _faults) {
    if (faults.empty() || !line.contains(part)) continue;
    const Fault fault = faults.front();
    faults.erase(faults.begin());
    return fault;
  }
  return std::nullopt;
}

HttpResponse GraphServer::withFault(const HttpRequest& request, const std::function<HttpResponse()>& answer) {
  const std::optional<Fault> fault = faultOf(request);
  if (!fault) return answer();
  if (fault->Status != 0) {
    if (fault->IsDone) answer();
    HttpResponse response = refuse(fault->Status, fault->Code);
    if (!fault->RetryAfter.isEmpty()) response.Headers["Retry-After"] = fault->RetryAfter;
    return response;
  }
  HttpResponse response = answer();
  if (response.Body.isEmpty() && !response.Content) response.Body = " ";
  response.SendOnly = fault->SendOnly.value_or(0);
  if (fault->IsSilent) response.Afterwards = HttpResponse::Then::Stall;
  return response;
}

}  // namespace Ivra::Testing
