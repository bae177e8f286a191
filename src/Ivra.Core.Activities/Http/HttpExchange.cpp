#include "Ivra.Core.Activities/Http/HttpExchange.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Web/HttpReply.h"

namespace Ivra::Core::Activities {

QString HttpAnswer::Outcome() const { return Status ? QString("HTTP status %1").arg(Status) : Failure; }

Task<HttpAnswer> CompleteAsync(QNetworkReply* sent, std::optional<Milliseconds> limit, std::stop_token token) {
  const Framework::HttpReply reply(sent);
  Task<> end = reply.WholeAsync();
  if (limit) end = WithTimeout(end, *limit, "The audience service did not answer in time.");
  co_await WaitAsync(end, std::move(token));

  HttpAnswer answer{.Status = reply.Status()};
  answer.Body = reply->readAll();
  if (reply->error() != QNetworkReply::NoError) answer.Failure = QVariant::fromValue(reply->error()).toString();
  // A body that was cut is no answer.
  if (answer.Success() && !answer.Failure.isEmpty()) answer.Status = 0;
  co_return answer;
}

}  // namespace Ivra::Core::Activities
