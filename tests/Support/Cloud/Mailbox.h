#pragma once
#include "Support/Cloud/Tenant.h"

namespace Ivra::Testing {

/// Ada's mailbox and calendar in a `Tenant`, and the page on which Outlook on the web edits a draft. That page saves
/// when its one button is pressed.
class Mailbox {
 public:
  explicit Mailbox(Tenant& tenant);

  /// An appointment that is under way.
  void AddMeeting(const QString& subject, const QStringList& addresses);

  /// What the program needs beside the tenant's own settings.
  JsonObject Settings() const;

  struct File {
    QString Name;
    QByteArray Bytes;
  };
  static std::vector<File> FilesOf(const Json& draft);

  /// The drafts, as they were stored, by their ids.
  QMap<QString, Json> Drafts;
  qint64 LargestRequest = 4 << 20;
  /// From here on, an upload fails.
  qint64 UploadsEndAt = 150'000'000;

 private:
  /// Of one large attachment.
  struct Upload {
    QString Draft;
    JsonObject Item;
    qint64 Size;
    QByteArray Bytes;
  };

  HttpResponse answer(const HttpRequest& request);
  HttpResponse attach(const QString& draft, const Json& file);
  HttpResponse beginUpload(const QString& draft, const Json& item);
  HttpResponse receiveSlice(const HttpRequest& request);
  HttpResponse answerOfPage(const HttpRequest& request);

  Tenant& _tenant;
  JsonArray _meetings;
  int _lastId = 0;
  std::vector<Upload> _uploads;
  HttpServer _outlook;  // Another origin than the service's.
};

}  // namespace Ivra::Testing
