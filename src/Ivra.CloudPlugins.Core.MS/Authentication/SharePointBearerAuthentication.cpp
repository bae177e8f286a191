#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"

#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Cloud::Core::MS {
namespace {

constexpr Logger logger{"SharePointAuthentication"};

constexpr auto LeastSecondsLeft = 5 * 60;

/// A server of SharePoint Online belongs to the tenant of the same name, "contoso.onmicrosoft.com", and so do those for
/// personal sites and for administration.
QString tenantOf(const QUrl& uri) {
  const auto settings = Resolve<ISettings>();
  const QString domain = settings->Get(Settings::Accounts::Microsoft::SharePointDomain);
  const QString host = uri.host();
  if (!IsHostOf(host, domain) || host.size() == domain.size()) return {};
  QString name = host.chopped(domain.size() + 1);
  for (const QLatin1String suffix : {QLatin1String("-my"), QLatin1String("-admin")})
    if (name.endsWith(suffix, Qt::CaseInsensitive)) name.chop(suffix.size());
  return name + '.' + settings->Get(Settings::Accounts::Microsoft::TenantDomain);
}

}  // namespace

bool IsHostOf(const QString& host, const QString& domain) {
  return !domain.isEmpty() &&
         (host.compare(domain, Qt::CaseInsensitive) == 0 || host.endsWith('.' + domain, Qt::CaseInsensitive));
}

bool SharePointBearerAuthentication::isFresh() const {
  return CurrentToken && Clock::Current().Now().secsTo(CurrentToken->ExpiresOn) >= LeastSecondsLeft;
}

Task<Sdk::HttpHeaders> SharePointBearerAuthentication::ApplyCoreAsync(QUrl uri, bool forceRefresh) {
  const QString token = co_await getTokenAsync(std::move(uri), forceRefresh);
  co_return Sdk::HttpHeaders{{"Authorization", "Bearer " + token.toUtf8()}};
}

Task<QString> SharePointBearerAuthentication::getTokenAsync(QUrl uri, bool forceRefresh) {
  static Framework::AsyncLock renewal;  // One at a time in the whole process: each may have to ask the user.
  const auto self = SharedFrom(this);
  if (isFresh() && !forceRefresh) co_return CurrentToken->Token;
  const Subscription hold = co_await renewal.LockAsync();
  if (isFresh() && !forceRefresh) co_return CurrentToken->Token;  // Somebody else has renewed it meanwhile.

  const QString resource = uri.scheme() + "://" + uri.host();
  const QString key = LogInfo().isEmpty() ? resource : resource + " - " + LogInfo();
  if (!CurrentToken)
    logger.Info("Get token for " + key);
  else
    logger.Info((forceRefresh ? "Force " : "Token is about to expire, ") + ("refresh token for " + resource));
  CurrentToken.reset();
  const std::optional<MSAccountToken> token = co_await GetNewTokenAsync(resource, tenantOf(uri));
  if (!token) throw CloudException("Nobody has signed in to " + resource + ".");
  CurrentToken = token;
  logger.Info(Format("New token for {0}, expire date: {1}", key, token->ExpiresOn.toString("yyyy-MM-dd HH:mm:ss t")));
  co_return token->Token;
}

Task<std::optional<MSAccountToken>> SharePointMsAccountAuthentication::GetNewTokenAsync(QString resource,
                                                                                        QString tenant) {
  const auto accounts = Resolve<IMicrosoftAccountsService>();  // Its answer may come after the program's end.
  _signingOut = accounts->AccountRemoved.Subscribe([this](const MSAccount&) { Invalidate(); });
  co_return co_await accounts->RequestAccessTokenAsync({.Service = MSService::SharePoint,
                                                        .Scope = resource + "/.default",
                                                        .Resource = resource,
                                                        .LoginHint = _loginHint,
                                                        .Tenant = tenant,
                                                        .ForceRefresh = true});
}

Task<std::optional<MSAccountToken>> SharePointMsGraphAuthentication::GetNewTokenAsync(QString resource, QString) {
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  co_return co_await accounts->RequestAccessTokenAsync(
      {.Service = MSService::Graph, .Scope = Scopes, .Resource = resource, .ForceRefresh = true});
}

Task<std::optional<MSAccountToken>> SharePointOAuthCredentialsAuthentication::GetNewTokenAsync(QString resource,
                                                                                               QString tenant) {
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  co_return co_await accounts->RequestTokenByPasswordAsync({.UserName = _user.UserName,
                                                            .Password = _user.Password,
                                                            .Scope = SharePointMsGraphAuthentication::Scopes,
                                                            .Resource = resource,
                                                            .Tenant = tenant});
}

}  // namespace Ivra::Cloud::Core::MS
