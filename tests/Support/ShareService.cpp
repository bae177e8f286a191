/*
 * Plays a web share service over HTTP, from the request for an address to the finished link, and
 * keeps what it was sent. openStore notes a share and gives out a signed address, take checks that
 * address and stores the package, arrive tests and unpacks it, and tellLink then steps through the
 * prepared states. They meet in `_shares` by the id that the client carries from one request to
 * the next. Answers in `Instead` go before the checks of these requests, and `Changes` comes last
 * on the JSON ones.
 */
#include "Support/ShareService.h"

#include <QDateTime>
#include <QDir>
#include <QMessageAuthenticationCode>
#include <QMimeDatabase>
#include <QProcess>
#include <QUrlQuery>

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Testing {
namespace {

QByteArray run(const QString& program, const QStringList& arguments) {
  QProcess process;
  process.start(program, arguments);
  process.waitForFinished(-1);
  // Empty on failure, but also when nothing was printed, so it shows success only for programs
  // that print something. There is no time limit.
  return process.exitCode() == 0 ? process.readAllStandardOutput() : QByteArray();
}

QByteArray contentOf(const FilePath& path) {
  QFile file(path.ToString());
  if (!file.open(QIODevice::ReadOnly)) throw Exception("The package lacks " + path.Name() + ".");
  return file.readAll();
}

}  // namespace

QByteArray ShareService::Share::Read(const QString& path) const { return contentOf(Content / path); }
Json ShareService::Share::State() const { return ParseJson(Read("exportState.json")); }
QStringList ShareService::Share::Entries() const {
  return QString::fromUtf8(run("unzip", {"-Z1", Package.ToString()})).split('\n', Qt::SkipEmptyParts);
}

// The handlers hold `this`, so the service has to stay where it was made.
ShareService::ShareService() {
  Server.Route("/api/GetProjectUploadStore", [this](const HttpRequest& request) { return openStore(request); });
  Server.Route("/api/GetProjectLink", [this](const HttpRequest& request) { return tellLink(request); });
  Server.RouteUpload("/store/*", [this](const HttpRequest& request) { return take(request); });
  Server.Route("/shared/*", [this](const HttpRequest& request) { return show(request); });
}

JsonObject ShareService::Settings() const {
  const JsonObject addresses{{"serviceAddress", Server.Address("/").toString()},
                             {"dashboardAddress", Server.Address("/shared/").toString()}};
  return {{"kova", JsonObject{{"webShare", addresses}}}};
}

qsizetype ShareService::Arrived() const {
  // Only `arrive` sets the folder, once the zip has passed its test. A share that merely has its
  // address does not count.
  return std::ranges::count_if(_shares, [](const Share& share) { return !share.Content.ToString().isEmpty(); });
}

// The handler names the method that it stands for, so even a request with another one uses up an
// answer. As this is asked first, a prepared answer to a POST leaves no share behind.
std::optional<HttpResponse> ShareService::insteadOf(const QByteArray& method) {
  auto& answers = Instead[method];
  if (answers.empty()) return std::nullopt;
  const HttpResponse response = answers.front();
  answers.pop_front();
  return response;
}

HttpResponse ShareService::misunderstand(const QString& what) {
  Misunderstood << what;
  return {.Status = 400};
}

// Works on a copy, so `Changes` can drop or replace fields without touching the share. It must
// hold a function, as calling an empty one throws.
HttpResponse ShareService::answer(JsonObject json) const {
  Changes(json);
  return {.Body = PrintJson(json), .Headers = {{"Content-Type", "application/json"}}};
}

HttpResponse ShareService::openStore(const HttpRequest& request) {
  if (const auto other = insteadOf("POST")) return *other;
  static const QStringList names{"Culture",  "MsAccountUserEmail", "MsAccountUserName",
                                 "HostName", "ResultMode",         "IsPasswordProtected"};
  const auto body = TryParseJson(request.Body);
  // The names are compared as a whole list, so a missing or an additional one is refused. The type
  // may carry a charset behind "text/plain".
  if (request.Method != "POST" || !request.Headers["content-type"].startsWith("text/plain") || !body ||
      !body->AsObject() || body->AsObject()->Names() != names || !(*body)["ResultMode"].AsInteger())
    return misunderstand("store: " + request.Method + ' ' + request.Body);

  // Shares are not removed, so the count gives a new id each time, "keepsake-1" first.
  const QString id = "keepsake-" + QString::number(_shares.size() + 1);
  _shares.push_back({.Id = id, .Request = *body, .Package = {}, .Content = {}});
  // Fixed when the address is given out: a later change of `SignatureLife` does not reach it, and
  // a negative one makes an address that has already expired.
  const qint64 expires = QDateTime::currentSecsSinceEpoch() + SignatureLife.count();
  // Signed in the encoded form that stands in the address, so `take` can check the query's own
  // bytes.
  const QByteArray signedText = "resource=%2F" + id.toUtf8() + "&expires=" + QByteArray::number(expires);
  const QByteArray address = Server.Address("/store/" + id + "/export.zip").toEncoded() + '?' + signedText +
                             "&signature=" + sign(signedText).toPercentEncoding();
  return answer({{"SasUri", QString::fromUtf8(address)}, {"KeepsakeId", id}});
}

/// Ends in "=", which an address has to escape.
QByteArray ShareService::sign(const QByteArray& text) const {
  // The 32 bytes of the hash make 43 characters and one "=".
  return QMessageAuthenticationCode::hash(text, "the service's own", QCryptographicHash::Sha256).toBase64();
}

ShareService::Share* ShareService::find(const QString& id) {
  // The pointer leads into `_shares`, which may move its elements when one is added, so it must
  // not be kept beyond the request.
  const auto found = std::ranges::find(_shares, id, &Share::Id);
  return found == _shares.end() ? nullptr : &*found;
}

HttpUpload ShareService::take(const HttpRequest& request) {
  // Drops the pieces of the body. The answer is captured by value, as it is given after `take` has
  // returned.
  const auto refuse = [](HttpResponse response) {
    return HttpUpload{.Receive = [](const QByteArray&) {}, .Answer = [response] { return response; }};
  };
  if (const auto other = insteadOf("PUT")) return refuse(*other);
  // In "/store/keepsake-1/export.zip" part 0 is empty, part 1 is "store" and part 2 the id.
  const QString id = request.Url.path().section('/', 2, 2);
  const QByteArray query = request.Url.query(QUrl::FullyEncoded).toUtf8();
  const qsizetype end = query.indexOf("&signature=");
  const QByteArray signedText = query.left(end);
  const qint64 expires = QUrlQuery(QString::fromUtf8(signedText)).queryItemValue("expires").toLongLong();
  // All from "&signature=" to the end has to match, so a query with something appended fails, and
  // so does one without a signature. An address still holds in the very second it expires. A 403
  // is not noted in `Misunderstood`, unlike the wrong headers below.
  if (!find(id) || query.mid(end) != "&signature=" + sign(signedText).toPercentEncoding() ||
      expires < QDateTime::currentSecsSinceEpoch())
    return refuse({.Status = 403});
  if (request.Method != "PUT" || request.Headers["x-ms-blob-type"] != "BlockBlob" ||
      request.Headers["content-type"] != "application/zip")
    return refuse(misunderstand("package: " + request.Method));

  // Shared by both functions, which use it after this method has returned. They take the id and
  // not a pointer, since other shares may be added during the upload.
  const auto file = std::make_shared<QFile>(_files.Write(id + ".zip").ToString());
  if (!file->open(QIODevice::WriteOnly)) throw Exception(file->errorString());
  return {.Receive = [file](const QByteArray& piece) { file->write(piece); },
          .Answer =
              [this, file, id] {
                // Writes out what is still buffered, because `unzip` is another process and reads
                // the file from the disk.
                file->close();
                return arrive(id);
              }};
}

HttpResponse ShareService::arrive(const QString& id) {
  const FilePath package = _files / (id + ".zip"), content = _files.MakeFolder(id);
  // A broken zip leaves the share's paths unset on a first upload, so `tellLink` goes on answering
  // that nothing has come.
  if (run("unzip", {"-t", package.ToString()}).isEmpty()) return misunderstand("package: no whole zip");
  // With "-o" it overwrites without asking; a question would get no reply, and `run` would wait
  // for ever.
  run("unzip", {"-o", package.ToString(), "-d", content.ToString()});
  Share& share = *find(id);
  share.Package = package;
  share.Content = content;
  return {.Status = 201};
}

HttpResponse ShareService::tellLink(const HttpRequest& request) {
  if (const auto other = insteadOf("GET")) return *other;
  Share* const share = find(QString::fromUtf8(request.Headers["keepsakeid"]));
  const auto body = TryParseJson(request.Body);
  if (request.Method != "GET" || !share || !body || !(*body)["Culture"].AsString() ||
      (*body)["ResultMode"] != Json(0) || (*body)["IsPasswordProtected"] != Json(false))
    return misunderstand("link: " + request.Method + ' ' + request.Body);
  // Such a question does not count in `Asked`, so the first of `States` is kept for after the
  // arrival.
  if (share->Package.ToString().isEmpty()) return answer({{"State", 1}});

  // States of 1, 2, 4 answer the questions with 1, 2, 4, 4 and so on. The list must not be empty,
  // or the index would be -1.
  const Json state = States[std::min(share->Asked++, States.size() - 1)];
  JsonObject link{{"State", state}, {"BytesUploaded", QFileInfo(share->Package.ToString()).size()}};
  // Only a finished share gets its addresses. Whether a password comes with them depends on what
  // `openStore` was told, not on this request.
  if (state == Json(4) || state == Json("Ready")) {
    const QString address = Server.Address("/shared/" + share->Id + "/").toString();
    link.Set("PublicUrl", address + "?a=1&b=2");
    link.Set("ReadOnlyUrl", address);
    if (share->Request["IsPasswordProtected"] == Json(true)) link.Set("Password", Password);
  }
  return answer(std::move(link));
}

/// A list of what was shared, and each file of it.
HttpResponse ShareService::show(const HttpRequest& request) const {
  // "/shared/keepsake-1/instances/a.pdf" becomes "keepsake-1/instances/a.pdf". Cleaning resolves
  // the inner "..", so a path that leads out of the folder begins with one, and gets a 404.
  const QString path = QDir::cleanPath(request.Url.path().section('/', 2));
  const QFileInfo info((_files / path).ToString());
  if (path.startsWith("..") || !info.exists()) return {.Status = 404};
  if (info.isFile())
    return {.Body = contentOf(_files / path),
            .Headers = {{"Content-Type", QMimeDatabase().mimeTypeForFile(info).name().toUtf8()}}};

  QString list =
      "<!doctype html><meta charset=utf-8><title>Shared documents</title>"
      "<body style='font: 20px sans-serif; margin: 40px'><h1>Shared documents</h1>";
  // A subfolder that the package lacks adds nothing to the list.
  const QDir folder(info.filePath());
  for (const QString& sub : {QString("thumbnails"), QString("instances")})
    for (const QString& name : QDir(folder.filePath(sub)).entryList(QDir::Files)) {
      // A name may hold "#", "?" or a quote, which would end the address early. `path()` decodes
      // it again when the link is followed.
      const QString address = "/shared/" + path + '/' + sub + '/' + QString::fromUtf8(QUrl::toPercentEncoding(name));
      const QString shown = sub == "thumbnails" ? "<img height=240 src='" + address + "'>" : name.toHtmlEscaped();
      list += "<p><a href='" + address + "'>" + shown + "</a>";
    }
  return {.Body = list.toUtf8(), .Headers = {{"Content-Type", "text/html"}}};
}

}  // namespace Ivra::Testing
