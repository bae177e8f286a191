#pragma once
#include <QNetworkReply>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Framework {

/// What became of a request.
struct HttpAnswer {
  int Status = 0;  ///< 0 without an answer.
  QString Reason;  ///< What the server says to its status: "Not Found".
  QByteArray Body;
  QByteArray ContentType;
  QByteArray RetryAfter;
  QUrl Location;  ///< Absolute. Empty where the answer has none.
  QNetworkReply::NetworkError Error = QNetworkReply::NoError;

  /// An answer has come, and if it is a good one, the whole of it.
  bool IsWhole() const { return Status >= 300 || (Status > 0 && Error == QNetworkReply::NoError); }
  bool Success() const { return IsWhole() && Status / 100 == 2; }
  /// For messages: "HTTP status 403", or the error's name. It never quotes the address, which may hold a secret.
  QString Outcome() const;
};

struct HttpPatience {
  std::optional<Milliseconds> Limit;  ///< For the whole exchange.
  QString TooLate;                    ///< The message of the `TimeoutException` at that limit.
  bool HeadersOnly = false;           ///< The answer is wanted without its body, however long that is.
};

/// Takes the request over, and waits for its answer. Once it is given up, by its limit or the token, it ends.
Task<HttpAnswer> CompleteAsync(QNetworkReply* sent, HttpPatience patience, std::stop_token token = {});

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CompleteAsync, Framework::HttpAnswer;
}
