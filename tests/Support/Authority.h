#pragma once
#include <QNetworkAccessManager>
#include <QUrlQuery>

#include "Ivra.Platform/Accounts/SecretStore.h"
#include "Support/HttpServer.h"

namespace Ivra::Testing {

/// An OAuth authority on loopback for the tenants "common" and "partner", and the browser of a user who signs in there.
/// A real browser that comes in another program's name is signed in at once.
/// Its access tokens are "access-1", "access-2"…
class Authority final : public QObject {
  Q_OBJECT

 public:
  enum class User { SignsIn, Declines, WalksAway };

  Authority();
  ~Authority() override;

  QString Base() const { return Server.Address("/").toString(); }

  HttpServer Server;
  User Behaviour = User::SignsIn;
  QString UserName = "ada@example.org";
  bool HonoursRefreshTokens = true;
  /// Whether the token is one of those that were given out.
  bool HasIssued(const QByteArray& accessToken) const;

  /// What the browser was asked to open, and what the token endpoint was sent.
  std::vector<QUrlQuery> Visits;
  std::vector<QUrlQuery> Redemptions;

  Q_INVOKABLE void Open(const QUrl& address);

 private:
  QUrl answerTo(const QUrlQuery& visit) const;
  HttpResponse redeem(const QString& tenant, const QUrlQuery& form);

  QNetworkAccessManager _browser;
};

class MemorySecretStore final : public Platform::ISecretStore {
 public:
  void Read(const QString& key, std::function<void(QString)> answer) override { answer(Secrets.value(key)); }
  void Write(const QString& key, const QString& secret) override { Secrets[key] = secret; }
  void Remove(const QString& key) override { Secrets.remove(key); }

  QMap<QString, QString> Secrets;
};

}  // namespace Ivra::Testing
