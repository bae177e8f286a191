#include "Ivra.Framework/Core/Web/HttpAnswer.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Web/HttpReply.h"

namespace Ivra::Framework {

QString HttpAnswer::Outcome() const {
  return IsWhole() ? QString("HTTP status %1").arg(Status) : QVariant::fromValue(Error).toString();
}

Task<HttpAnswer> CompleteAsync(QNetworkReply* sent, HttpPatience patience, std::stop_token token) {
  const HttpReply reply(sent);
  Task<> end = patience.HeadersOnly ? reply.HeadersAsync() : reply.WholeAsync();
  if (patience.Limit) end = WithTimeout(end, *patience.Limit, patience.TooLate);
  co_await WaitAsync(end, std::move(token));

  HttpAnswer answer{.Status = reply.Status(),
                    .Reason = reply->attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString(),
                    .ContentType = reply->rawHeader("Content-Type"),
                    .RetryAfter = reply->rawHeader("Retry-After"),
                    .Error = reply->error()};
  if (reply->hasRawHeader("Location"))
    answer.Location = reply->url().resolved(QUrl::fromEncoded(reply->rawHeader("Location")));
  if (!patience.HeadersOnly) answer.Body = reply->readAll();
  co_return answer;
}

}  // namespace Ivra::Framework
