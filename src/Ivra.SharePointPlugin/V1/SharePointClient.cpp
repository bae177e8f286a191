#include "Ivra.SharePointPlugin/V1/SharePointClient.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::SharePointPlugin {
namespace {

using namespace Cloud::Core::MS;

constexpr Logger logger{"SharePointClient"};

constexpr auto LongestExchange = 2min;
constexpr auto RetryDelay = 1s;
constexpr int MaxRetries = 3, Unauthorized = 401;

QString shortened(const QUrl& address) {
  constexpr qsizetype longest = 100;
  const QString text = address.toString();
  return text.size() > longest ? "…" + text.right(longest) : text;
}

/// What the site says of its refusal, in any of its ways to say it.
QString messageOf(const HttpAnswer& answer) {
  const Json body = TryParseJson(answer.Body).value_or(Json());
  const QString code = body["error"]["code"].ToText();
  for (const Json& text :
       {body["odata.error"]["message"]["value"], body["error"]["message"]["value"], body["error_description"]})
    if (!text.ToText().isEmpty() && text.ToText() != code) return text.ToText();
  return Cloud::Core::TextOfRefusal(answer.Status);
}

}  // namespace

QString ODataText(const QString& text) {
  return QString::fromLatin1(QUrl::toPercentEncoding(text, "/")).replace("%27", "%27%27");
}

SharePointClient::SharePointClient(QUrl site, std::shared_ptr<SharePointAuthenticationBase> authenticator,
                                   std::shared_ptr<Platform::INetworkStatus> network)
    : CloudClientBase(logger, std::move(network)), _site(std::move(site)), _authenticator(std::move(authenticator)) {}

QUrl SharePointClient::GetApiUri(const QString& call) const {
  return QUrl::fromEncoded(_site.toEncoded() + "/_api/" + call.toUtf8());
}

Task<CloudResult<Json>> SharePointClient::GetObjectAsync(QString call, QString description, std::stop_token token) {
  const auto self = shared_from_this();
  co_return co_await WrapGenericCallAsync([=, this] { return getAsync(GetApiUri(call), token); }, description,
                                          "GetObjectAsync");
}

Task<CloudResult<JsonArray>> SharePointClient::GetObjectsAsync(QString call, QString description,
                                                               std::stop_token token) {
  const auto self = shared_from_this();
  co_return co_await WrapGenericCallAsync([=, this] { return getAllAsync(GetApiUri(call), token); }, description,
                                          "GetObjectsAsync");
}

Task<JsonArray> SharePointClient::getAllAsync(QUrl address, std::stop_token token) {
  const auto self = shared_from_this();
  JsonArray all;
  for (QSet<QUrl> seen; !address.isEmpty();) {
    if (!HaveSameOrigin(address, _site)) throw CloudException("The site's list goes on at another one.");
    if (seen.contains(address)) throw CloudException("The site's list has no end.");
    seen.insert(address);
    const Json page = co_await getAsync(address, token);
    if (const JsonArray* entries = page["value"].AsArray()) all += *entries;
    const QString next = page["odata.nextLink"].ToText();
    address = next.isEmpty() ? QUrl() : address.resolved(QUrl(next));
  }
  co_return all;
}

Task<Json> SharePointClient::getAsync(QUrl address, std::stop_token token) {
  const HttpAnswer answer = co_await exchangeAsync(address, token);
  co_return co_await RunInBackground([body = answer.Body] {
    try {
      return Json(ParseJsonObject(body));
    } catch (const Framework::JsonException&) {
      logger.Warn("Failed to deserialize content that start with: " + QString::fromUtf8(body.left(300)));
      throw;
    }
  });
}

Task<HttpAnswer> SharePointClient::exchangeAsync(QUrl address, std::stop_token token) {
  const auto self = shared_from_this();
  for (int attempt = 1;; ++attempt) {
    HttpQuestion question{.Url = address};
    question.Headers = co_await WaitAsync(_authenticator->ApplyAsync(address, /*forceRefresh=*/false), token);
    question.Headers["Accept"] = "application/json;odata=nometadata";
    std::stop_source end;
    const std::stop_callback stopping(token, [&end] { end.request_stop(); });
    const auto sending = SendAsync(question, end.get_token());
    if (const auto failure = co_await FailureOf(WithTimeout(sending, LongestExchange, "The site does not answer."))) {
      end.request_stop();
      std::rethrow_exception(failure);
    }
    const HttpAnswer answer = sending.Result();
    const bool isSuccess = answer.Status / 100 == 2;
    logger.Info("GET " + shortened(address) + " > " +
                (isSuccess ? "SUCCESS" : Framework::HttpStatusName(answer.Status)));
    if (isSuccess) co_return answer;
    if (!co_await Framework::HandleErrorAsync({answer.Status, answer.RetryAfter}, attempt, {RetryDelay, MaxRetries},
                                              logger, token))
      throw GraphException(answer.Status, {}, messageOf(answer));
  }
}

bool SharePointClient::OnException(const std::exception_ptr& failure, bool canRetry) {
  if (!canRetry || GraphStatusCode({failure}) != Unauthorized) return false;
  _authenticator->Invalidate();
  return true;
}

}  // namespace Ivra::SharePointPlugin
