#pragma once
#include <QByteArray>
#include <vector>

#include "Ivra.Framework/Core/Json/JsonConvert.h"

// Mails and appointments as Microsoft Graph names their parts.
namespace Ivra::OutlookO365Plugin {

struct EmailAddress {
  QString Address;
  QString Name;

  static void Fields(auto& field, auto& self) {
    field("address", self.Address);
    field("name", self.Name);
  }
};

struct FileAttachment {
  QString Name;
  QString ContentType;
  QByteArray Bytes;
  QString ContentId = {};  ///< By which the body can show it: "cid:thumbnail".
  bool IsInline = false;

  /// All but the bytes.
  JsonObject Description() const;
};

struct Message {
  enum class BodyType { text, html };

  // Known once the mail is stored.
  QString Id;
  QString ParentFolderId;

  QString Subject;
  QString Body;
  BodyType ContentType = BodyType::html;
  std::vector<EmailAddress> ToRecipients;
  std::optional<EmailAddress> From;
  std::vector<FileAttachment> Attachments;

  /// Of the attachments, in bytes.
  qint64 Size() const;
};

/// The request that stores the mail.
QByteArray ToRequest(const Message& message);
/// The request that adds a file to a stored mail.
QByteArray ToRequest(const FileAttachment& file);

/// An appointment that is under way.
class Event {
 public:
  struct Attendee {
    OutlookO365Plugin::EmailAddress EmailAddress;
    static void Fields(auto& field, auto& self) { field("emailAddress", self.EmailAddress); }
  };

  QString Subject;
  /// All, with the user.
  std::vector<Attendee> Invited;

  static void Fields(auto& field, auto& self) {
    field("subject", self.Subject);
    field("attendees", self.Invited);
  }

  /// Those with an address, without the user of that name.
  std::vector<EmailAddress> Attendees(const QString& userName) const;
};

}  // namespace Ivra::OutlookO365Plugin
