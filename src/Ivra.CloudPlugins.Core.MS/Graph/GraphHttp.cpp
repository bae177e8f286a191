#include "Ivra.CloudPlugins.Core.MS/Graph/GraphHttp.h"

#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/SendOnce.h"

namespace Ivra::Cloud::Core::MS {
namespace {

constexpr auto LongestCall = 11min;
/// Lists compress so well that Qt takes a long one for an attack.
constexpr qint64 LargestAnswer = 256 << 20;

QNetworkReply* send(QNetworkAccessManager& client, const QNetworkRequest& request, const HttpQuestion& question) {
  return question.SendOnce ? Framework::SendOnce(client, request, question.Method, question.Body)
                           : client.sendCustomRequest(request, question.Method, question.Body);
}

}  // namespace

Task<HttpAnswer> SendAsync(HttpQuestion question, std::stop_token token) {
  ThrowIfStopped(token);
  if (question.Url.scheme() != "https" && question.Url.scheme() != "http")
    throw CloudException("Only web addresses can be asked.");
  QNetworkRequest request(question.Url);
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  request.setDecompressedSafetyCheckThreshold(LargestAnswer);
  request.setTransferTimeout(static_cast<int>(question.LongestSilence.count()));
  request.setRawHeader("Cache-Control", "no-cache");
  for (const auto& [name, value] : question.Headers.asKeyValueRange()) request.setRawHeader(name, value);

  // The client is not kept: with the program's end its requests end too, as cancelled.
  HttpAnswer answer = co_await CompleteAsync(
      send(Resolve<Framework::HttpClientService>()->Client(), request, question),
      {.Limit = LongestCall, .TooLate = "The cloud does not answer.", .HeadersOnly = question.HeadersOnly},
      std::move(token));
  if (!answer.IsWhole()) std::rethrow_exception(NetworkFailureOf(answer.Error, answer.Status));
  co_return answer;
}

}  // namespace Ivra::Cloud::Core::MS
