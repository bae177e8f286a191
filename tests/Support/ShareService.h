#pragma once
#include <deque>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Support/HttpServer.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

/// The service behind web shares: it signs an address for each package, takes the package there, and makes its link. A
/// request that the real one would not understand gets a 400, and is noted.
class ShareService {
 public:
  struct Share {
    QString Id;
    /// What was said of the presenter.
    Json Request;
    /// The package as it arrived, and unpacked. Empty until it has.
    FilePath Package;
    FilePath Content;
    qsizetype Asked = 0;

    /// A file of the package; fails where it has none.
    QByteArray Read(const QString& path) const;
    Json State() const;
    /// The zip's entries, in their order.
    QStringList Entries() const;
  };

  ShareService();

  /// For the program's settings file.
  JsonObject Settings() const;
  const std::vector<Share>& Shares() const { return _shares; }
  /// How many packages have arrived whole.
  qsizetype Arrived() const;

  HttpServer Server;
  QStringList Misunderstood;

  /// How long an address may be written to.
  std::chrono::seconds SignatureLife{3600};
  /// What the questions for a link are answered, one after the other, once the package is there. The last stays.
  JsonArray States{4};
  QString Password = "B&B <7>";
  /// Has the last word on each answer.
  std::function<void(JsonObject& answer)> Changes = [](JsonObject&) {};
  /// Answers that the next requests get instead, by their method: POST for an address, PUT for a package, GET for a
  /// link.
  std::map<QByteArray, std::deque<HttpResponse>> Instead;

 private:
  std::optional<HttpResponse> insteadOf(const QByteArray& method);
  HttpResponse misunderstand(const QString& what);
  HttpResponse answer(JsonObject json) const;
  HttpResponse openStore(const HttpRequest& request);
  HttpUpload take(const HttpRequest& request);
  HttpResponse arrive(const QString& id);
  HttpResponse tellLink(const HttpRequest& request);
  HttpResponse show(const HttpRequest& request) const;
  QByteArray sign(const QByteArray& text) const;
  Share* find(const QString& id);

  TempFolder _files;
  std::vector<Share> _shares;
};

}  // namespace Ivra::Testing
