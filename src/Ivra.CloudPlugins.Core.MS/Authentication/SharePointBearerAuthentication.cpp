#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"

#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Accounts/CloudSignIn.h"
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
  return _token && Clock::Current().Now().secsTo(_token->ExpiresOn) >= LeastSecondsLeft;
}

void SharePointBearerAuthentication::SetToken(MSAccountToken token) {
  _token = std::move(token);
  setNeedsSignIn(false);
}

void SharePointBearerAuthentication::setNeedsSignIn(bool isNeeded) {
  if (std::exchange(_needsSignIn, isNeeded) != isNeeded) NeedsSignInChanged.Raise();
}

Task<Sdk::HttpHeaders> SharePointBearerAuthentication::ApplyCoreAsync(QUrl uri, bool forceRefresh) {
  const QString token = co_await getTokenAsync(std::move(uri), forceRefresh);
  co_return Sdk::HttpHeaders{{"Authorization", "Bearer " + token.toUtf8()}};
}

Task<QString> SharePointBearerAuthentication::getTokenAsync(QUrl uri, bool forceRefresh) {
  static Framework::AsyncLock renewal;  // One at a time in the whole process: each may have to ask the user.
  const auto self = SharedFrom(this);
  if (isFresh() && !forceRefresh) co_return _token->Token;
  const std::exception_ptr formerFailure = _failure;
  const Subscription hold = co_await renewal.LockAsync();
  if (isFresh() && !forceRefresh) co_return _token->Token;  // Somebody else has renewed it meanwhile, or has tried to.
  if (_failure && _failure != formerFailure && !UserAction::Current()) std::rethrow_exception(_failure);

  const QString resource = uri.scheme() + "://" + uri.host();
  const QString key = LogInfo().isEmpty() ? resource : resource + " - " + LogInfo();
  if (!_token)
    logger.Info("Get token for " + key);
  else
    logger.Info((forceRefresh ? "Force " : "Token is about to expire, ") + ("refresh token for " + resource));
  _token.reset();
  const Task<MSAccountToken> signingIn = signInAsync(resource, tenantOf(uri));
  _failure = co_await FailureOf(signingIn);
  const MSAccountToken token = signingIn.Result();
  SetToken(token);
  logger.Info(Format("New token for {0}, expire date: {1}", key, token.ExpiresOn.toString("yyyy-MM-dd HH:mm:ss t")));
  co_return token.Token;
}

Task<MSAccountToken> SharePointBearerAuthentication::signInAsync(QString resource, QString tenant) {
  const auto self = SharedFrom(this);
  const auto user = UserAction::Current();
  const bool mayAsk = user && user->MaySignIn;
  const auto asking = GetNewTokenAsync(resource, tenant, mayAsk ? MSAccountUIMode::Auto : MSAccountUIMode::NoUI);
  const std::exception_ptr failure = co_await FailureOf(asking);
  if (!failure && asking.Result()) co_return *asking.Result();
  if (failure && !Framework::Is<Sdk::SignInNeededException>(failure)) std::rethrow_exception(failure);
  if (user) user->MaySignIn = false;
  setNeedsSignIn(true);
  throw Sdk::SignInNeededException(Res::Get("Cloud.SignInNeeded"));
}

std::shared_ptr<IMicrosoftAccountsService> SharePointBearerAuthentication::FollowAccounts() {
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  _signingOut = accounts->AccountRemoved.Subscribe([this](const MSAccount&) { Invalidate(); });
  return accounts;
}

Task<std::optional<MSAccountToken>> SharePointMsAccountAuthentication::GetNewTokenAsync(QString resource,
                                                                                        QString tenant,
                                                                                        MSAccountUIMode mode) {
  const auto accounts = FollowAccounts();  // Its answer may come after the program's end.
  co_return co_await accounts->RequestAccessTokenAsync({.Service = MSService::SharePoint,
                                                        .Scope = resource + "/.default",
                                                        .Resource = resource,
                                                        .Mode = mode,
                                                        .LoginHint = _loginHint,
                                                        .Tenant = tenant,
                                                        .ForceRefresh = true});
}

Task<std::optional<MSAccountToken>> SharePointMsGraphAuthentication::GetNewTokenAsync(QString resource, QString,
                                                                                      MSAccountUIMode mode) {
  const auto accounts = FollowAccounts();
  co_return co_await accounts->RequestAccessTokenAsync(
      {.Service = MSService::Graph, .Scope = Scopes, .Resource = resource, .Mode = mode, .ForceRefresh = true});
}

Task<std::optional<MSAccountToken>> SharePointOAuthCredentialsAuthentication::GetNewTokenAsync(QString resource,
                                                                                               QString tenant,
                                                                                               MSAccountUIMode) {
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  co_return co_await accounts->RequestTokenByPasswordAsync({.UserName = _user.UserName,
                                                            .Password = _user.Password,
                                                            .Scope = SharePointMsGraphAuthentication::Scopes,
                                                            .Resource = resource,
                                                            .Tenant = tenant});
}

}  // namespace Ivra::Cloud::Core::MS
