#include "Ivra.Framework/Core/Web/HttpRetry.h"

#include <gmock/gmock.h>

#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"

namespace Ivra::Framework {
namespace {

using namespace Testing;

TEST(HttpRetry, GivesUpOrWaitsAsTheAnswerSays) {
  const struct {
    HttpFailure Failure;
    int Attempt;
    std::optional<Milliseconds> Wait;
    QString Logged;
  } cases[] = {
      {{404, {}}, 1, {}, "NotFound, abort."},
      {{599, {}}, 1, {}, "599, abort."},
      {{503, {}}, 3, 2s, "ServiceUnavailable, retry (3) after 2 seconds."},
      {{503, {}}, 4, {}, "ServiceUnavailable, too much retry (max:3), abort."},
      {{429, "5"}, 99, 5s, "TooManyRequests, retry (99) after 5 seconds."},
      {{500, "Fri, 17 May 2024 10:30:10 GMT"}, 1, 9500ms, "InternalServerError, retry (1) after 9.5 seconds."},
      {{401, "Thu, 16 May 2024 10:30:10 GMT"}, 1, 0s, "Unauthorized, retry (1) after 0 seconds."},
      {{408, "soon"}, 1, 2s, "RequestTimeout, retry (1) after 2 seconds."},
      {{504, "4000000000"}, 1, 4'000'000'000s, "GatewayTimeout, retry (1) after 4000000000 seconds."},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Logged);
    ManualClock clock(QDateTime({2024, 5, 17}, {10, 30, 0, 500}, Qt::UTC));
    const LogRecorder log;
    const auto retry = HandleErrorAsync(c.Failure, c.Attempt, {.DefaultDelay = 2s, .MaxRetries = 3}, Logger("Client"));
    if (c.Wait > 0s) {
      clock.Advance(*c.Wait - 1ms);
      EXPECT_FALSE(retry.IsDone());
      clock.Advance(1ms);
    }
    EXPECT_EQ(retry.Result(), c.Wait.has_value());
    EXPECT_THAT(log.Lines(), testing::ElementsAre("Warn Client > ERROR HTTP " + c.Logged));
  }
}

}  // namespace
}  // namespace Ivra::Framework
