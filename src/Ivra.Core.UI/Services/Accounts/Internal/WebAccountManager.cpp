#include "Ivra.Core.UI/Services/Accounts/Internal/WebAccountManager.h"

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core::UI {
namespace {

/// A token that ends sooner is not handed out again.
constexpr int LeastSecondsLeft = 300;

/// The user can do nothing about the reason, which the log gets.
NoAnswerException noAnswer(const QString& reason) {
  Logger("WebAccountManager").Info("The sign-in service does not answer: " + reason);
  return NoAnswerException(Res::Get("Accounts.NoAnswer"));
}

QString secretKeyOf(const QString& accountId) { return "msaccount/" + accountId; }

/// The authority takes the resource as a prefix of each word.
QString scopeOf(const WebTokenRequest& request) {
  QStringList words{"openid", "profile", "offline_access"};
  QString prefix = request.Resource;
  if (!prefix.isEmpty() && !prefix.endsWith('/')) prefix += '/';
  for (const QString& word : request.Scope.split(' ', Qt::SkipEmptyParts))
    if (!words.contains(word)) words.append(word.contains("://") ? word : prefix + word);
  return words.join(' ');
}

QString purposeOf(const WebTokenRequest& request) {
  return QStringList{request.Authority, request.ClientId, scopeOf(request)}.join('\n');
}

/// It came straight from the authority, so its signature has nothing to add.
std::optional<MSAccount> accountOfIdToken(const QString& idToken) {
  const QByteArray payload =
      QByteArray::fromBase64(idToken.section('.', 1, 1).toLatin1(), QByteArray::Base64UrlEncoding);
  const Json claims = TryParseJson(payload).value_or(Json());
  if (claims["oid"].IsNull()) return std::nullopt;
  return MSAccount{.Id = claims["oid"].ToText() + '.' + claims["tid"].ToText(),
                   .UserName = claims["preferred_username"].ToText(),
                   .DisplayName = claims["name"].ToText(),
                   .FirstName = claims["given_name"].ToText(),
                   .LastName = claims["family_name"].ToText()};
}

}  // namespace

Task<std::optional<MSAccount>> WebAccountManager::FindAccountAsync(QString id) {
  if (!_secrets) co_return std::nullopt;
  const TaskSource<QString> secret;
  _secrets->Read(secretKeyOf(id), [secret](const QString& text) { secret.SetResult(text); });
  const std::optional<Json> stored = TryParseJson(co_await secret.GetTask());
  if (!stored) co_return std::nullopt;
  Session session = FromJson<Session>(*stored);
  session.Account.Id = id;
  _sessions.insert(id, session);
  co_return session.Account;
}

Task<std::optional<MSAccountToken>> WebAccountManager::GetTokenSilentlyAsync(WebTokenRequest request, QString accountId,
                                                                             bool forceRefresh) {
  const Session session = _sessions.value(accountId);
  const MSAccountToken cached = session.AccessTokens.value(purposeOf(request));
  if (!forceRefresh && Clock::Current().Now().secsTo(cached.ExpiresOn) > LeastSecondsLeft) co_return cached;

  const QString refreshToken = session.RefreshTokens.value(request.ClientId);
  if (refreshToken.isEmpty()) co_return std::nullopt;
  co_return co_await redeemAsync(request, {{"grant_type", "refresh_token"}, {"refresh_token", refreshToken}},
                                 session.Account);
}

Task<MSAccountToken> WebAccountManager::RequestTokenAsync(WebTokenRequest request, std::stop_token token) {
  FormFields question{{"client_id", request.ClientId},
                      {"scope", scopeOf(request)},
                      {"prompt", request.ForceAuthentication ? "login" : "select_account"}};
  if (!request.LoginHint.isEmpty()) question["login_hint"] = request.LoginHint;
  const FormFields grant =
      co_await AuthorizeInBrowserAsync(request.Authority + "/oauth2/v2.0/authorize", question, token);
  if (const auto result = co_await redeemAsync(request, grant, std::nullopt, token)) co_return *result;
  throw Exception(Res::Get("Accounts.NotSignedIn"));
}

void WebAccountManager::SignOut(const QString& accountId) {
  _sessions.remove(accountId);
  if (_secrets) _secrets->Remove(secretKeyOf(accountId));
}

Task<MSAccountToken> WebAccountManager::GetTokenByPasswordAsync(WebTokenRequest request, QString password,
                                                                QString resource) {
  const auto first = co_await exchangeAsync(
      request, {{"grant_type", "password"}, {"username", request.LoginHint}, {"password", password}}, std::nullopt);
  if (!first) throw Exception(Res::Get("Accounts.WrongPassword"));
  request.Resource = resource;
  request.Scope = ".default";
  const auto second = co_await exchangeAsync(
      request, {{"grant_type", "refresh_token"}, {"refresh_token", first->RefreshToken}}, first->Token.Account);
  if (!second) throw Exception("The user has no access to " + resource + ".");
  co_return second->Token;
}

Task<std::optional<WebAccountManager::Redeemed>> WebAccountManager::exchangeAsync(WebTokenRequest request,
                                                                                  FormFields grant,
                                                                                  std::optional<MSAccount> owner,
                                                                                  std::stop_token token) {
  grant.insert({{"client_id", request.ClientId}, {"scope", scopeOf(request)}});
  QNetworkRequest post(QUrl(request.Authority + "/oauth2/v2.0/token"));
  post.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
  post.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
  const HttpAnswer answer = co_await AnswerOfAsync(_http->Client().post(post, EncodeForm(grant)), std::move(token));

  if (answer.Status >= 500) throw noAnswer(answer.Outcome());
  const Json json = TryParseJson(answer.Body).value_or(Json());
  const QString error = json["error"].ToText();
  if (error == "invalid_grant" || error == "interaction_required" || error == "consent_required")
    co_return std::nullopt;
  const std::optional<MSAccount> named = accountOfIdToken(json["id_token"].ToText());
  if (json["access_token"].IsNull() || !(named || owner))
    throw Exception(Format("{0} ({1})", json["error_description"].ToText(), answer.Status).trimmed());

  MSAccountToken result{.Token = json["access_token"].ToText(),
                        .ExpiresOn = Clock::Current().Now().addSecs(TryFromJson<int>(json["expires_in"]).value_or(0)),
                        .Account = named ? *named : *owner};
  result.Account.Authority = request.Authority;
  co_return Redeemed{result, json["refresh_token"].ToText()};
}

Task<std::optional<MSAccountToken>> WebAccountManager::redeemAsync(WebTokenRequest request, FormFields grant,
                                                                   std::optional<MSAccount> owner,
                                                                   std::stop_token token) {
  const auto redeemed = co_await exchangeAsync(request, std::move(grant), std::move(owner), std::move(token));
  if (!redeemed) co_return std::nullopt;
  const MSAccountToken& result = redeemed->Token;
  Session& session = _sessions[result.Account.Id];
  session.Account = result.Account;
  session.AccessTokens[purposeOf(request)] = result;
  if (!redeemed->RefreshToken.isEmpty()) session.RefreshTokens[request.ClientId] = redeemed->RefreshToken;
  if (_secrets) _secrets->Write(secretKeyOf(result.Account.Id), PrintJsonText(ToJson(session)));
  co_return result;
}

Task<HttpAnswer> AnswerOfAsync(QNetworkReply* sent, std::stop_token token) {
  HttpAnswer answer;
  try {
    answer = co_await CompleteAsync(sent, {.Limit = 60s, .TooLate = "too late"}, std::move(token));
  } catch (const TimeoutException& failure) {
    throw noAnswer(failure.what());
  }
  if (answer.Status == 0) throw noAnswer(answer.Outcome());
  if (answer.Status < 400 && answer.Error != QNetworkReply::NoError) throw Exception(answer.Outcome());
  co_return answer;
}

}  // namespace Ivra::Core::UI
