#pragma once
#include <QByteArray>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"

class QNetworkReply;
class QNetworkRequest;

namespace Ivra::Core::Activities {

/// How long the audience service may take for anything it is asked.
inline constexpr Milliseconds PatienceWithService = 30s;

struct HttpAnswer {
  /// 0 without an answer.
  int Status = 0;
  QByteArray Body;
  /// Why there is no answer. It never quotes the address, which may hold a secret.
  QString Failure;

  bool Success() const { return Status / 100 == 2; }
  /// For messages: "HTTP status 403", or the failure.
  QString Outcome() const;
};

/// Takes the reply over and waits for its end. Cancelled with the token; fails where the limit is reached first.
Task<HttpAnswer> CompleteAsync(QNetworkReply* sent, std::optional<Milliseconds> limit, std::stop_token token);

}  // namespace Ivra::Core::Activities
