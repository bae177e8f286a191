#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"PowerBIService"};
constexpr auto RenewBefore = 120;  // Seconds. A report that opens now needs it for a while.
constexpr Milliseconds Patience = 60s;
constexpr Framework::RetryPolicy Retries{.DefaultDelay = 2s, .MaxRetries = 2};

}  // namespace

Task<QString> PowerBIService::GetAccountAccessTokenAsync(QString key, MSAccountUIMode mode, bool forceRefresh) {
  const auto self = shared_from_this();
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  const MSAccountToken& known = _tokens[key];
  const std::optional<MSAccount> user = accounts->CurrentOrganizationAccount();
  const bool isTheirs = user && user->Id == known.Account.Id;  // Somebody else may have signed in since.
  const bool isFresh = known.ExpiresOn > Clock::Current().Now().addSecs(RenewBefore);
  if (isTheirs && isFresh && !forceRefresh) co_return known.Token;
  const auto token = co_await accounts->RequestAccessTokenAsync(
      {.Service = MSService::PowerBI,
       .Scope = "Dataset.Read.All",
       .Resource = Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::PowerBIResource),
       .Mode = mode,
       .ForceRefresh = forceRefresh});
  if (!token) co_return QString();
  _tokens[key] = *token;
  co_return token->Token;
}

Task<std::vector<PowerBIReport>> PowerBIService::GetReportsAsync(QString key, MSAccountUIMode mode) {
  const auto self = shared_from_this();
  const auto http = Resolve<Framework::HttpClientService>();
  QString base = Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::PowerBI);
  while (base.endsWith('/')) base.chop(1);
  bool isRenewed = false;
  for (int attempt = 1;; ++attempt) {
    const QString token = co_await GetAccountAccessTokenAsync(key, mode, isRenewed);
    if (token.isEmpty()) throw Exception(Res::Get("PowerBI.NoToken"));
    QNetworkRequest request(QUrl(base + "/v1.0/myorg/reports"));
    request.setRawHeader("Authorization", "Bearer " + token.toUtf8());
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    const HttpAnswer answer = co_await CompleteAsync(http->Client().get(request),
                                                     {.Limit = Patience, .TooLate = Res::Get("PowerBI.NoAnswer")});

    if (answer.Status == 200 && answer.IsWhole()) {
      const auto list = TryParseJson(answer.Body);
      const auto reports = list ? TryFromJson<std::vector<PowerBIReport>>((*list)["value"]) : std::nullopt;
      if (!reports) throw Exception(Res::Get("PowerBI.BadAnswer"));
      co_return *reports;
    }
    if (answer.Status == 401 && !std::exchange(isRenewed, true)) continue;
    logger.Warn("The reports cannot be listed: " + answer.Outcome());
    if (!co_await Framework::HandleErrorAsync({answer.Status, answer.RetryAfter}, attempt, Retries, logger))
      throw Exception(answer.Status >= 300 ? Res::Format("PowerBI.Refused", Framework::HttpStatusName(answer.Status))
                                           : Res::Get("PowerBI.NoAnswer"));  // None, or half of one.
  }
}

}  // namespace Ivra::BasePlugin
