#include "Ivra.Core.Activities/Http/HttpExchange.h"

#include <QNetworkReply>

#include "Ivra.Framework/Core/Async/TaskSource.h"

namespace Ivra::Core::Activities {

QString HttpAnswer::Outcome() const { return Status ? QString("HTTP status %1").arg(Status) : Failure; }

Task<HttpAnswer> CompleteAsync(QNetworkReply* reply, std::optional<Milliseconds> limit, std::stop_token token) {
  const std::shared_ptr<QNetworkReply> exchange(reply, [](QNetworkReply* dying) {
    dying->disconnect();
    dying->abort();
    dying->deleteLater();
  });
  const TaskSource<> end;
  QObject::connect(reply, &QNetworkReply::finished, [end] { end.SetResult(); });
  const std::stop_callback onStop(token, [end] { end.SetCanceled(); });
  Subscription alarm;
  if (limit)
    alarm = Clock::Current().After(*limit, [end] {
      end.SetException(std::make_exception_ptr(TimeoutException("The audience service did not answer in time.")));
    });
  co_await end.GetTask();

  HttpAnswer answer{.Status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt()};
  answer.Body = reply->readAll();
  if (reply->error() != QNetworkReply::NoError) answer.Failure = QVariant::fromValue(reply->error()).toString();
  // A body that was cut is no answer.
  if (answer.Success() && !answer.Failure.isEmpty()) answer.Status = 0;
  co_return answer;
}

}  // namespace Ivra::Core::Activities
