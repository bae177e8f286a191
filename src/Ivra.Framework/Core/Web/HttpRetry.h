#pragma once
#include <QByteArray>
#include <chrono>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {

/// What the retry rule reads of an answer that is no success.
struct HttpFailure {
  int Status = 0;
  QByteArray RetryAfter;
};

struct RetryPolicy {
  std::chrono::seconds DefaultDelay{0};  // Where the server names none.
  int MaxRetries = 0;                    // "Too many requests" is retried without limit.
};

/// "NotFound"; the number where the status has no name.
QString HttpStatusName(int status);

/// How long the server wants to be left alone, or else the policy's delay.
Milliseconds WaitBeforeRetry(const HttpFailure& failure, const RetryPolicy& policy);

/// Decides whether a request is worth sending again, and if so waits until then. `attempt` counts failures from 1.
Task<bool> HandleErrorAsync(HttpFailure failure, int attempt, RetryPolicy policy, std::optional<Logger> logger,
                            std::stop_token token = {});

}  // namespace Ivra::Framework
