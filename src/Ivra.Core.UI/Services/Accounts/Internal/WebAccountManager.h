#pragma once
#include <QHash>

#include "Ivra.Core.UI/Services/Accounts/Internal/BrowserSignIn.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Platform/Accounts/SecretStore.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::Core::UI {

struct WebTokenRequest {
  QString Authority;
  QString ClientId;
  QString Scope;
  QString Resource;
  QString LoginHint;
  bool ForceAuthentication = false;
};

/// The authority is not there, or not well: asking the user would not help.
class NoAnswerException : public Exception {
 public:
  using Exception::Exception;
};

/// Speaks OAuth 2 with the authority. Access tokens stay in memory; an account with its refresh tokens is one secret
/// in the keyring. Without one, it stays in memory too. Its owner makes one request at a time, and outlives it.
class WebAccountManager {
 public:
  WebAccountManager(std::shared_ptr<Framework::HttpClientService> http, std::shared_ptr<Platform::ISecretStore> secrets)
      : _http(std::move(http)), _secrets(std::move(secrets)) {}

  /// An account of an earlier run. Empty where the keyring does not have it.
  Task<std::optional<MSAccount>> FindAccountAsync(QString id);

  /// Empty where the user has to sign in.
  Task<std::optional<MSAccountToken>> GetTokenSilentlyAsync(WebTokenRequest request, QString accountId,
                                                            bool forceRefresh);
  Task<MSAccountToken> RequestTokenAsync(WebTokenRequest request, std::stop_token token);
  /// Consents to the request's scope, and then gets a token for all of `resource`. Nothing of it is kept.
  Task<MSAccountToken> GetTokenByPasswordAsync(WebTokenRequest request, QString password, QString resource);
  void SignOut(const QString& accountId);

 private:
  struct Session {
    MSAccount Account;
    QMap<QString, QString> RefreshTokens;         // By client id.
    QHash<QString, MSAccountToken> AccessTokens;  // By what they are for.

    static void Fields(auto& field, auto& self) {
      field("UserName", self.Account.UserName);
      field("DisplayName", self.Account.DisplayName);
      field("FirstName", self.Account.FirstName);
      field("LastName", self.Account.LastName);
      field("RefreshTokens", self.RefreshTokens);
    }
  };

  struct Redeemed {
    MSAccountToken Token;
    QString RefreshToken;  // Empty where the old one stays.
  };
  /// Both are empty where the authority does not honour the grant, or no longer. The second remembers what it gets.
  Task<std::optional<Redeemed>> exchangeAsync(WebTokenRequest request, FormFields grant, std::optional<MSAccount> owner,
                                              std::stop_token token = {});
  Task<std::optional<MSAccountToken>> redeemAsync(WebTokenRequest request, FormFields grant,
                                                  std::optional<MSAccount> owner, std::stop_token token = {});

  std::shared_ptr<Framework::HttpClientService> _http;
  std::shared_ptr<Platform::ISecretStore> _secrets;
  QHash<QString, Session> _sessions;  // By the account's id.
};

/// Waits for the whole of a small answer, whatever its status, and lets go of the reply. Fails where none comes.
Task<HttpAnswer> AnswerOfAsync(QNetworkReply* sent, std::stop_token token = {});

}  // namespace Ivra::Core::UI
