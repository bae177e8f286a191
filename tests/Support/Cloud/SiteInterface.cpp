// The older interface of a site: OData without metadata, and the file's contents from the site itself.
#include <QBuffer>
#include <QRegularExpression>
#include <QUrlQuery>
#include <QUuid>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Cloud/GraphServer.h"

namespace Ivra::Testing {
namespace {

constexpr auto Digest = "0x1234,26 Dec 2026 12:00:00 -0000";

HttpResponse answerOf(const Json& body, int status = 200) {
  return {
      .Status = status, .Body = PrintJson(body), .Headers = {{"Content-Type", "application/json;odata=nometadata"}}};
}

HttpResponse refuse(int status, const QString& message) {
  const JsonObject text{{"lang", "en-US"}, {"value", message}};
  return answerOf(JsonObject{{"odata.error", JsonObject{{"code", "-1"}, {"message", text}}}}, status);
}

/// Of an argument in a call: a doubled apostrophe stands for one.
QString unquoted(QString text) { return QUrl::fromPercentEncoding(text.toUtf8()).replace("''", "'"); }

}  // namespace

QString GraphServer::uniqueIdOf(const Item& item) {
  return QUuid::createUuidV5(QUuid(), item.Id).toString(QUuid::WithoutBraces);
}

HttpResponse GraphServer::answerOfSite(const HttpRequest& request, const Site& site, const QString& call) {
  _log.append(request.Method + " _api/" + QUrl::fromPercentEncoding(call.toUtf8()));
  if (refuseStranger(request)) return refuse(401, "Access denied.");
  if (call.compare("contextinfo", Qt::CaseInsensitive) == 0 && request.Method == "POST") {
    const JsonObject information{{"FormDigestTimeoutSeconds", 1800}, {"FormDigestValue", Digest}};
    return answerOf(JsonObject{{"d", JsonObject{{"GetContextWebInformation", information}}}});
  }
  if (request.Method != "GET") return refuse(403, "The security validation for this page is invalid.");

  QMap<QString, QString> options;
  for (const auto& [name, value] : QUrlQuery(request.Url).queryItems(QUrl::FullyDecoded))
    options[name.toLower()] = value;
  // Names of calls come in any letter case, and an apostrophe in a path travels as it is or escaped.
  const QString plain = QString(call).replace("%27", "'");
  using Regex = QRegularExpression;
  static const Regex content(R"(^web/GetFileByServerRelative(?:Path\(decodedurl=|Url\()'((?:[^']|'')*)'\)/\$value$)",
                             Regex::CaseInsensitiveOption);
  static const Regex list(R"(^web/(?:getList\('((?:[^']|'')*)'\)|DefaultDocumentLibrary)(?:/(\w+))?$)",
                          Regex::CaseInsensitiveOption);
  if (const auto match = content.match(plain); match.hasMatch()) {
    const QString path = unquoted(match.captured(1));
    for (const Library& library : site.Libraries) {
      const QString root = library.Address.path() + '/';
      QStringList names = path.mid(root.size()).split('/');
      for (QString& name : names) name = QString::fromLatin1(QUrl::toPercentEncoding(name));
      const Item* const item = path.startsWith(root) ? resolve(library.RootId, names.join('/')) : nullptr;
      if (item && !item->IsFolder) return {.Body = ContentOf(*item), .Headers = {{"ETag", "\"1\""}}};
    }
    return refuse(404, "File Not Found.");
  }
  if (const auto match = list.match(plain); match.hasMatch())
    for (const Library& library : site.Libraries)
      if (match.captured(1).isEmpty() ||
          unquoted(match.captured(1)).compare(library.Address.path(), Qt::CaseInsensitive) == 0)
        return answerOfList(site, library, match.captured(2).toLower(), options);
  return refuse(404, "Cannot find resource for the request " + call);
}

HttpResponse GraphServer::answerOfList(const Site& site, const Library& library, const QString& rest,
                                       const QMap<QString, QString>& options) {
  const QString expand = options.value("$expand");
  if (rest.isEmpty()) {
    JsonObject root = describeForSite(_items[library.RootId], site, library, expand, "RootFolder/");
    if (expand.contains("RootFolder/Folders")) {  // This one is no item of the list.
      JsonArray folders = *root["Folders"].AsArray();
      folders.append(JsonObject{{"UniqueId", "forms-of-" + library.DriveId}, {"Name", "Forms"}});
      root.Set("Folders", folders);
    }
    return answerOf(
        JsonObject{{"Id", library.DriveId}, {"Name", library.Name}, {"Title", library.Name}, {"RootFolder", root}});
  }
  if (rest != "items") return refuse(404, "Cannot find resource for the request " + rest);

  const QStringList mark = options.value("$skiptoken").split('=');
  const size_t pageSize = std::min(options.value("$top", "100").toULong(), size_t(PageSize));
  size_t next = mark.value(1).toULong();
  JsonArray page;
  for (; next < _order.size() && page.size() < qsizetype(pageSize); ++next) {
    const Item& item = _items[_order[next]];
    if (item.DriveId != library.DriveId || item.IsDeleted || item.ParentId.isEmpty()) continue;
    JsonObject entry{{"Id", qint64(next)}, {"Title", Json()}};
    for (const auto& [name, value] : item.Fields.asKeyValueRange()) entry.Set(name, value);
    const QString kind = item.IsFolder ? "Folder" : "File";
    if (expand.split(',').contains(kind)) entry.Set(kind, describeForSite(item, site, library, expand, kind + '/'));
    page.append(entry);
  }
  JsonObject answer{{"value", page}};
  if (next < _order.size()) {
    const QByteArray path = QUrl::toPercentEncoding(library.Address.path(), "/").replace("%27", "%27%27");
    QByteArray link = site.Address.toEncoded() + "/_api/web/getList('" + path + "')/Items?";
    for (const auto& [name, value] : options.asKeyValueRange())
      if (name != "$skiptoken") link += name.toUtf8() + '=' + QUrl::toPercentEncoding(value) + '&';
    answer.Set("odata.nextLink", QString::fromLatin1(link + "$skiptoken=p_ID=" + QByteArray::number(qulonglong(next))));
  }
  return answerOf(answer);
}

JsonObject GraphServer::describeForSite(const Item& item, const Site& site, const Library& library,
                                        const QString& expand, const QString& prefix) {
  const QString date = item.Modified.toString(Qt::ISODate);
  JsonObject json{{"UniqueId", uniqueIdOf(item)},
                  {"Name", item.ParentId.isEmpty() ? library.Name : item.Name},
                  {"ServerRelativeUrl", pathOf(item)},
                  {"TimeCreated", date},
                  {"TimeLastModified", date}};
  if (!item.IsFolder) {
    json.Set("Length", QString::number(sizeOf(item)));
    json.Set("ContentTag", QString("{%1},%2").arg(uniqueIdOf(item)).arg(item.ChangedAt));
    if (expand.contains(prefix + "ListItemAllFields")) {
      JsonObject fields;
      for (const auto& [name, value] : item.Fields.asKeyValueRange()) fields.Set(name, value);
      json.Set("ListItemAllFields", fields);
    }
    return json;
  }
  JsonArray folders, files;
  for (const QString& id : item.Children) {
    const Item& child = _items[id];
    if (child.IsFolder)
      folders.append(JsonObject{{"UniqueId", uniqueIdOf(child)}});
    else
      files.append(describeForSite(child, site, library, expand, prefix + "Files/"));
  }
  if (expand.contains(prefix + "Folders")) json.Set("Folders", folders);
  if (expand.contains(prefix + "Files")) json.Set("Files", files);
  return json;
}

}  // namespace Ivra::Testing
