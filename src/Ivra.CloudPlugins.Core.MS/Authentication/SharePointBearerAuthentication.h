#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointAuthenticationBase.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::Cloud::Core::MS {

struct UserCredentials {
  QString UserName;
  QString Password;
};

/// Signs with an access token, which it keeps until shortly before that ends.
class SharePointBearerAuthentication : public SharePointAuthenticationBase {
 public:
  void Invalidate() override { _token.reset(); }

  const std::optional<MSAccountToken>& CurrentToken() const { return _token; }
  /// For a plug-in that has just got one otherwise.
  void SetToken(MSAccountToken token);

  /// Whether the last request went out in vain for want of a sign-in.
  bool NeedsSignIn() const { return _needsSignIn; }
  Event<> NeedsSignInChanged;

 protected:
  /// Tells sources apart in the log.
  virtual QString LogInfo() const { return {}; }
  /// `resource` is the server, "https://example.sharepoint.com"; `tenant` is empty for one of its own. Nothing where
  /// the user declines.
  virtual Task<std::optional<MSAccountToken>> GetNewTokenAsync(QString resource, QString tenant,
                                                               MSAccountUIMode mode) = 0;
  /// For tokens of the user's account, which end when that signs out.
  std::shared_ptr<IMicrosoftAccountsService> FollowAccounts();

 private:
  Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl uri, bool forceRefresh) final;
  Task<QString> getTokenAsync(QUrl uri, bool forceRefresh);
  /// Asks the user only where they have begun something themselves, and once.
  Task<MSAccountToken> signInAsync(QString resource, QString tenant);
  void setNeedsSignIn(bool isNeeded);
  bool isFresh() const;

  std::optional<MSAccountToken> _token;
  std::exception_ptr _failure;  // Of the last renewal. Each may take a minute, so whoever has waited for one shares it.
  bool _needsSignIn = false;
  Subscription _signingOut;
};

/// By the user's account for SharePoint.
class SharePointMsAccountAuthentication final : public SharePointBearerAuthentication {
 public:
  explicit SharePointMsAccountAuthentication(QString loginHint = {}) : _loginHint(std::move(loginHint)) {}
  SharePointAuthenticationProtocol Protocol() const override {
    return SharePointAuthenticationProtocol::OAuthMsAccount;
  }

 private:
  QString LogInfo() const override { return _loginHint; }
  Task<std::optional<MSAccountToken>> GetNewTokenAsync(QString resource, QString tenant, MSAccountUIMode mode) override;

  QString _loginHint;
};

/// By the user's account for Graph.
class SharePointMsGraphAuthentication final : public SharePointBearerAuthentication {
 public:
  static constexpr auto Scopes = "user.read files.readwrite.all sites.readwrite.all offline_access";

  SharePointAuthenticationProtocol Protocol() const override {
    return SharePointAuthenticationProtocol::OAuthMsGraphAccount;
  }

 private:
  QString LogInfo() const override { return "Office 365 Graph"; }
  Task<std::optional<MSAccountToken>> GetNewTokenAsync(QString resource, QString tenant, MSAccountUIMode mode) override;
};

/// By a name and a password, without the user.
class SharePointOAuthCredentialsAuthentication final : public SharePointBearerAuthentication {
 public:
  explicit SharePointOAuthCredentialsAuthentication(UserCredentials user) : _user(std::move(user)) {}
  SharePointAuthenticationProtocol Protocol() const override {
    return SharePointAuthenticationProtocol::OAuthCredentials;
  }

 private:
  Task<std::optional<MSAccountToken>> GetNewTokenAsync(QString resource, QString tenant, MSAccountUIMode mode) override;

  UserCredentials _user;
};

/// Whether the host is the domain or lies in it, by whole labels.
bool IsHostOf(const QString& host, const QString& domain);

}  // namespace Ivra::Cloud::Core::MS

namespace Ivra {
using Cloud::Core::MS::SharePointMsGraphAuthentication;
}
