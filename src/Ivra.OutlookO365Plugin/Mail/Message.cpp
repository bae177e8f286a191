#include "Ivra.OutlookO365Plugin/Mail/Message.h"

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::OutlookO365Plugin {
namespace {

Json recipient(const EmailAddress& address) { return JsonObject{{"emailAddress", ToJson(address)}}; }

/// Leaves the object open for one more member.
QByteArray openObject(const JsonObject& members) {
  QByteArray text = PrintJson(members);
  text.chop(1);
  return text + ',';
}

}  // namespace

qint64 Message::Size() const {
  qint64 size = 0;
  for (const FileAttachment& file : Attachments) size += file.Bytes.size();
  return size;
}

JsonObject FileAttachment::Description() const {
  JsonObject description{{"name", Name}, {"contentType", ContentType}, {"size", Bytes.size()}};
  if (!ContentId.isEmpty()) description.Set("contentId", ContentId);
  if (!ContentId.isEmpty()) description.Set("isInline", IsInline);
  return description;
}

QByteArray ToRequest(const FileAttachment& file) {
  JsonObject attachment{{"@odata.type", "#microsoft.graph.fileAttachment"}};
  attachment.Merge(file.Description());
  return openObject(attachment) + "\"contentBytes\":\"" + file.Bytes.toBase64() + "\"}";
}

QByteArray ToRequest(const Message& message) {
  const bool isHtml = message.ContentType == Message::BodyType::html;
  JsonObject mail{{"@odata.type", "microsoft.graph.message"},
                  {"body", JsonObject{{"contentType", isHtml ? "html" : "text"}, {"content", message.Body}}}};
  if (!message.Subject.isEmpty()) mail.Set("subject", message.Subject);
  if (message.From) mail.Set("from", recipient(*message.From));
  if (!message.ToRecipients.empty()) {
    JsonArray recipients;
    for (const EmailAddress& address : message.ToRecipients) recipients.push_back(recipient(address));
    mail.Set("toRecipients", recipients);
  }
  if (message.Attachments.empty()) return PrintJson(mail);

  QByteArray request = openObject(mail) + "\"attachments\":[";
  request.reserve(request.size() + message.Size() * 3 / 2);  // Base64 needs a third more.
  for (const FileAttachment& file : message.Attachments) request += ToRequest(file) + ',';
  request.chop(1);
  request += "]}";
  return request;
}

std::vector<EmailAddress> Event::Attendees(const QString& userName) const {
  std::vector<EmailAddress> others;
  for (const Attendee& invited : Invited) {
    const QString& address = invited.EmailAddress.Address;
    if (!address.isEmpty() && address.compare(userName, Qt::CaseInsensitive) != 0)
      others.push_back(invited.EmailAddress);
  }
  return others;
}

}  // namespace Ivra::OutlookO365Plugin
