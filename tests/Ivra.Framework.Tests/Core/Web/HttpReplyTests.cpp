#include "Ivra.Framework/Core/Web/HttpReply.h"

#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/HttpServer.h"
#include "Support/Waiting.h"

namespace Ivra::Framework {
namespace {

using namespace Testing;

TEST(HttpReply, WhatIsGivenUpLeavesItsHostToOthers) {
  constexpr size_t mostToOneHost = 6;
  HttpServer server;
  const QUrl silent = server.Route("/silent", {.Status = 100, .Afterwards = HttpResponse::Then::Stall});
  const QUrl well = server.Route("/well", {.Body = "well"});
  HttpClientService http;
  for (size_t i = 0; i < mostToOneHost; ++i) {
    std::optional<HttpReply> reply(http.Client().get(QNetworkRequest(silent)));
    const Task<> answer = reply->WholeAsync();
    WaitUntil([&] { return server.Requests().size() > i; });
    reply.reset();
    EXPECT_THROW(WaitFor(answer), OperationCanceledException);
  }

  const HttpReply next(http.Client().get(QNetworkRequest(well)));
  WaitFor(next.WholeAsync());
  EXPECT_EQ(next->readAll(), "well");
}

}  // namespace
}  // namespace Ivra::Framework
