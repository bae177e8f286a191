#include "Support/Cloud/Mailbox.h"

#include <QUrlQuery>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Testing {
namespace {

/// A text field at the top, and a button in the middle.
constexpr auto ComposePage = R"html(<!doctype html>
<style>body, input, button { font: 24px sans-serif } input { width: 100% } button { position: fixed; inset: 45% 30% }</style>
<input id="subject" value="%2"><p>To: %1</p><button onclick="save()">Save the draft</button>
<script>const save = () => fetch('/drafts/%3', {method: 'PATCH', body: subject.value})</script>)html";

HttpResponse json(const Json& body, int status = 200) {
  return {.Status = status, .Body = PrintJson(body), .Headers = {{"Content-Type", "application/json"}}};
}

HttpResponse refuse(int status, const char* code) {
  return json(JsonObject{{"error", JsonObject{{"code", code}, {"message", "Refused."}}}}, status);
}

}  // namespace

Mailbox::Mailbox(Tenant& tenant) : _tenant(tenant) {
  for (const char* path : {"/me/calendarView", "/me/mailFolders/Drafts/messages", "/me/messages/*"})
    tenant.Cloud.Serve(path, [this](const HttpRequest& request) { return answer(request); });
  _outlook.Route("/mail/deeplink/compose/*", [this](const HttpRequest& request) { return answerOfPage(request); });
  _outlook.Route("/uploads/*", [this](const HttpRequest& request) { return receiveSlice(request); });
  _outlook.Route("/drafts/*", [this](const HttpRequest& request) -> HttpResponse {
    const QString id = QUrl::fromPercentEncoding(request.Url.path(QUrl::FullyEncoded).section('/', 2).toLatin1());
    if (!Drafts.contains(id)) return {.Status = 404};
    JsonObject draft = *Drafts[id].AsObject();
    draft.Set("subject", QString::fromUtf8(request.Body));
    Drafts[id] = draft;
    return {};
  });
}

void Mailbox::AddMeeting(const QString& subject, const QStringList& addresses) {
  JsonArray attendees;
  for (const QString& address : addresses)
    attendees.push_back(
        JsonObject{{"emailAddress", JsonObject{{"address", address}, {"name", address.section('@', 0, 0)}}}});
  _meetings.push_back(JsonObject{{"subject", subject}, {"attendees", attendees}});
}

JsonObject Mailbox::Settings() const {
  const JsonObject microsoft{{"outlookWeb", _outlook.Address("").toString()},
                             {"clientIds", JsonObject{{"outlook", "our-id"}}}};
  return {{"kova", JsonObject{{"accounts", JsonObject{{"microsoft", microsoft}}}}}};
}

std::vector<Mailbox::File> Mailbox::FilesOf(const Json& draft) {
  std::vector<File> files;
  if (const JsonArray* attachments = draft["attachments"].AsArray())
    for (const Json& file : *attachments)
      files.push_back({file["name"].ToText(), QByteArray::fromBase64(file["contentBytes"].ToText().toLatin1())});
  return files;
}

HttpResponse Mailbox::answer(const HttpRequest& request) {
  // The token's number is that of the request by which it was got. The cloud's own token may do all.
  const auto number = request.Headers["authorization"].mid(sizeof "Bearer access-" - 1).toULongLong();
  const QString scope = number > 0
                            ? _tenant.Login.Redemptions.at(number - 1).queryItemValue("scope", QUrl::FullyDecoded)
                            : "mail.readwrite calendars.read";
  const QString path = request.Url.path();
  if (path.endsWith("/calendarView")) {
    const QUrlQuery range(request.Url);
    const auto time = [&](const char* name) {
      return QDateTime::fromString(range.queryItemValue(name, QUrl::FullyDecoded).replace(' ', 'T'), Qt::ISODate);
    };
    if (!scope.contains("calendars.read")) return refuse(403, "ErrorAccessDenied");
    if (time("startDateTime").secsTo(time("endDateTime")) <= 0) return refuse(400, "ErrorInvalidParameter");
    return json(JsonObject{{"value", _meetings}});
  }
  if (!scope.contains("mail.readwrite")) return refuse(403, "ErrorAccessDenied");
  const QString id = path.section("/messages/", 1).section("/attachments", 0, 0);
  if (request.Method == "DELETE") return {.Status = Drafts.remove(id) ? 204 : 404};
  if (request.Method != "POST") return refuse(405, "ErrorInvalidRequest");
  if (request.Body.size() > LargestRequest) return refuse(413, "ErrorMessageSizeExceeded");
  const Json draft = ParseJson(request.Body);
  if (path.endsWith("/attachments")) return attach(id, draft);
  if (path.endsWith("/createUploadSession")) return beginUpload(id, draft["AttachmentItem"]);
  if (!draft["body"]["contentType"].AsString()) return refuse(400, "ErrorInvalidRequest");
  const QString made = QString("AA-k/%1=").arg(++_lastId);  // As awkward as the service's.
  Drafts[made] = draft;
  return json(JsonObject{{"id", made}, {"parentFolderId", "drafts"}}, 201);
}

HttpResponse Mailbox::attach(const QString& draft, const Json& file) {
  if (!Drafts.contains(draft)) return refuse(404, "ErrorItemNotFound");
  Drafts[draft].AsObject()->Merge({{"attachments", JsonArray{file}}});
  return json(JsonObject{{"name", file["name"]}}, 201);
}

HttpResponse Mailbox::beginUpload(const QString& draft, const Json& item) {
  if (!Drafts.contains(draft)) return refuse(404, "ErrorItemNotFound");
  const qint64* const size = item["size"].AsInteger();
  if (!size || *size < 3 << 20) return refuse(400, "ErrorAttachmentSizeShouldNotBeLessThanMinimumSize");
  _uploads.push_back({draft, *item.AsObject(), *size, {}});
  const QString address = _outlook.Address("/uploads/" + QString::number(_uploads.size() - 1)).toString();
  return json(JsonObject{{"uploadUrl", address}}, 201);
}

/// The address is signed by itself: a token would be refused.
HttpResponse Mailbox::receiveSlice(const HttpRequest& request) {
  Upload& upload = _uploads.at(request.Url.path().section('/', -1).toULongLong());
  const qint64 start = upload.Bytes.size(), end = start + request.Body.size();
  const QString range = QString("bytes %1-%2/%3").arg(start).arg(end - 1).arg(upload.Size);
  if (request.Headers.contains("authorization")) return refuse(401, "ErrorInvalidToken");
  if (request.Method != "PUT" || request.Headers["content-range"] != range.toLatin1())
    return refuse(400, "ErrorInvalidRange");
  if (request.Body.size() >= LargestRequest || end > UploadsEndAt) return refuse(413, "ErrorMessageSizeExceeded");
  upload.Bytes += request.Body;
  if (end < upload.Size) return json(JsonObject{{"nextExpectedRanges", JsonArray{QString::number(end)}}});
  upload.Item.Set("contentBytes", QString::fromLatin1(upload.Bytes.toBase64()));
  attach(upload.Draft, upload.Item);
  return {.Status = 201};
}

HttpResponse Mailbox::answerOfPage(const HttpRequest& request) {
  const QByteArray item = request.Url.query(QUrl::FullyEncoded).section("ItemID=", 1).section('&', 0, 0).toLatin1();
  const QString id = QUrl::fromPercentEncoding(item);
  // The page takes "-" for "/", and so gets it as that.
  const QStringList ids = Drafts.keys();
  const auto key = std::ranges::find_if(ids, [&](QString each) { return each.replace('-', '/') == id; });
  if (key == ids.end()) return {.Status = 404, .Body = "There is no such draft."};
  const Json& draft = Drafts[*key];
  const JsonArray* recipients = draft["toRecipients"].AsArray();
  const QString page =
      QString(ComposePage)
          .arg((recipients ? recipients->front()["emailAddress"]["address"].ToText() : QString()).toHtmlEscaped(),
               draft["subject"].ToText().toHtmlEscaped(), QUrl::toPercentEncoding(*key));
  return {.Body = page.toUtf8(), .Headers = {{"Content-Type", "text/html; charset=utf-8"}}};
}

}  // namespace Ivra::Testing
