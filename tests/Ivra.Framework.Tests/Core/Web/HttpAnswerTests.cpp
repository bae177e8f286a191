#include "Ivra.Framework/Core/Web/HttpAnswer.h"

#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/HttpServer.h"
#include "Support/Waiting.h"

namespace Ivra::Framework {
namespace {

using namespace Testing;

TEST(HttpAnswer, TellsWhetherItIsGoodWholeOrNone) {
  const struct {
    const char* Why;
    HttpResponse Response;
    bool IsWhole, IsGood;
    const char* Outcome;  // Never with the address.
  } cases[] = {
      {"good", {.Body = "well"}, true, true, "HTTP status 200"},
      {"a refusal", {.Status = 404, .Body = "sorry"}, true, false, "HTTP status 404"},
      {"cut short", {.Body = "0123456789", .SendOnly = 5}, false, false, "RemoteHostClosedError"},
      {"none", {.Status = 0}, false, false, "RemoteHostClosedError"},
  };
  HttpServer server;
  HttpClientService http;
  for (const auto& c : cases) {
    const QNetworkRequest request(server.Route("/a", c.Response));
    const HttpAnswer answer = WaitFor(CompleteAsync(http.Client().get(request), {}));
    EXPECT_EQ(answer.IsWhole(), c.IsWhole) << c.Why;
    EXPECT_EQ(answer.Success(), c.IsGood) << c.Why;
    EXPECT_EQ(answer.Outcome(), c.Outcome) << c.Why;
    if (c.IsWhole) EXPECT_EQ(answer.Body, c.Response.Body) << c.Why;
  }
}

TEST(HttpAnswer, IsTheOneAtTheEndOfARedirect) {
  HttpServer server;
  server.Route("/busy", {.Status = 429, .Headers = {{"Retry-After", "7"}}});
  const QUrl moved = server.Route("/old", {.Status = 302, .Headers = {{"Location", "/busy"}}});
  HttpClientService http;
  const HttpAnswer answer = WaitFor(CompleteAsync(http.Client().get(QNetworkRequest(moved)), {}));
  EXPECT_EQ(answer.Status, 429);
  EXPECT_EQ(answer.RetryAfter, "7");
}

}  // namespace
}  // namespace Ivra::Framework
