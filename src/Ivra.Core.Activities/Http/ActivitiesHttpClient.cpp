#include "Ivra.Core.Activities/Http/ActivitiesHttpClient.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Platform/ApplicationPackage.h"

namespace Ivra::Core::Activities {
namespace {

constexpr Logger logger{"ActivitiesHttpClient"};

constexpr auto NegotiatePath = "/api/v1/negotiate";
constexpr auto RefreshTokenPath = "/api/v1/refreshtoken";

QUrl at(QUrl service, const char* path) {
  service.setPath(path);
  service.setQuery(QString());
  service.setFragment(QString());
  return service;
}

/// What follows the "?" of an address may be its key.
QString withoutSecrets(const QString& address) {
  return QUrl(address).toString(QUrl::RemoveQuery | QUrl::RemoveUserInfo | QUrl::RemoveFragment);
}

/// `name="value"`, or the extended form where the value is more than plain ASCII.
QByteArray headerParameter(const QByteArray& name, const QString& value) {
  const bool isPlain =
      std::ranges::all_of(value, [](QChar each) { return each >= ' ' && each <= '~' && each != '"' && each != '\\'; });
  return isPlain ? name + "=\"" + value.toLatin1() + '"' : name + "*=UTF-8''" + QUrl::toPercentEncoding(value);
}

NegotiationResponse read(const HttpAnswer& answer, const QUrl& address) {
  if (!answer.Success())
    throw Exception("Failed to retrieve signalR connection info at " + address.path().mid(1) + ": " + answer.Outcome());
  auto response = FromJson<NegotiationResponse>(Framework::ParseJsonObject(answer.Body));
  if (address.scheme() == "https" && response.Success() && QUrl(response.ServiceUrl).scheme() != "https")
    throw Exception("The service leads to an insecure hub.");

  logger.Info("SignalRInfo retrieved!");
  logger.Info("SignalRService url : " + withoutSecrets(response.ServiceUrl));
  logger.Info("Vennic App url : " + withoutSecrets(response.AppUrl));
  if (const auto& end = response.TokenExpirationDate) logger.Info(Format("Token Expiration date : {0}", *end));
  if (const auto& limit = response.SessionDuration)
    logger.Info(Format("Session duration : {0} s", std::chrono::duration_cast<std::chrono::seconds>(*limit).count()));
  return response;
}

}  // namespace

std::optional<std::optional<Milliseconds>> JsonTimeSpanTextConverter::Read(const Json& json) {
  static const QRegularExpression form(R"(^(?:(\d{1,6})\.)?(\d{1,2}):(\d\d):(\d\d(?:\.\d+)?)$)");
  const QString* text = json.AsString();
  const auto match = text ? form.match(*text) : QRegularExpressionMatch();
  if (!match.hasMatch()) return std::nullopt;
  const std::chrono::minutes whole = std::chrono::days(match.captured(1).toInt()) +
                                     std::chrono::hours(match.captured(2).toInt()) +
                                     std::chrono::minutes(match.captured(3).toInt());
  return std::optional(whole + Milliseconds(qRound64(match.captured(4).toDouble() * 1000)));
}

bool NegotiationResponse::HasTokenExpired() const {
  return TokenExpirationDate && *TokenExpirationDate < Clock::Current().Now();
}

QUrl NegotiateUriOf(QUrl service) { return at(std::move(service), NegotiatePath); }

Task<NegotiationResponse> ActivitiesHttpClient::NegotiateAsync(QUrl service, QString sessionName,
                                                               std::stop_token token) const {
  return callAsync(_http, NegotiateUriOf(std::move(service)), std::move(sessionName), std::move(token));
}

Task<NegotiationResponse> ActivitiesHttpClient::RefreshTokenAsync(QUrl service, QString sessionName,
                                                                  std::stop_token token) const {
  return callAsync(_http, at(std::move(service), RefreshTokenPath), std::move(sessionName), std::move(token));
}

Task<NegotiationResponse> ActivitiesHttpClient::callAsync(std::shared_ptr<Framework::HttpClientService> http,
                                                          QUrl address, QString sessionName, std::stop_token token) {
  logger.Info("Requesting SignalRInfo at " + withoutSecrets(address.toString()));
  QNetworkRequest request(address);
  request.setRawHeader("x-ms-signalr-user-role", "admin");
  request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json; charset=utf-8");
  const JsonObject body{{"SessionName", sessionName}, {"UserName", Platform::ApplicationPackage::Current().FullName()}};
  try {
    const HttpAnswer answer = co_await CompleteAsync(
        http->Client().post(request, PrintJson(body)),
        {.Limit = PatienceWithService, .TooLate = "The audience service did not answer in time."}, token);
    co_return read(answer, address);
  } catch (const Exception& cause) {
    throw SignalRException("Failed to obtain negotiate arguments from server: " + QString::fromUtf8(cause.what()));
  }
}

Task<bool> ActivitiesHttpClient::UploadAsync(QString address, QByteArray content, QString fileName, QString contentType,
                                             std::stop_token token) const {
  const auto http = _http;
  const QByteArray type = contentType.toLatin1() + "; charset=utf8";
  const QByteArray disposition =
      "inline; " + headerParameter("filename", fileName) + "; size=" + QByteArray::number(content.size());
  QNetworkRequest request{QUrl(address)};
  request.setHeader(QNetworkRequest::ContentTypeHeader, type);
  request.setRawHeader("Content-Disposition", disposition);
  request.setRawHeader("x-ms-blob-type", "BlockBlob");
  request.setRawHeader("x-ms-blob-content-type", type);
  request.setRawHeader("x-ms-blob-content-disposition", disposition);
  request.setTransferTimeout(static_cast<int>(PatienceWithService.count()));  // Without any progress.

  const HttpAnswer answer = co_await CompleteAsync(http->Client().put(request, content), {}, token);
  if (!answer.IsWhole()) throw Exception("The file could not be sent to the audience service: " + answer.Outcome());
  if (!answer.Success()) logger.Error(Format("Upload failed : [{0}]", answer.Status));
  co_return answer.Success();
}

}  // namespace Ivra::Core::Activities
