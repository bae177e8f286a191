#include "Ivra.BasePlugin/Web/Bridge/HTTPProxy.h"

#include <gmock/gmock.h>

#include "Support/HttpServer.h"
#include "Support/Waiting.h"

namespace {

using namespace Ivra;
using namespace Ivra::Testing;
using BasePlugin::HTTPProxy, BasePlugin::HTTPResponseCallback;

struct PageRequests : testing::Test {
  HTTPResponseCallback Send(const QString& method, const QString& url, const QString& headers = {},
                            const QString& content = {}) {
    std::optional<HTTPResponseCallback> answer;
    const Subscription hearing = Proxy->ResponseReceived.Subscribe([&](const auto& received) { answer = received; });
    Proxy->SendHTTPRequest(method, url, headers, content, "f");
    WaitUntil([&] { return answer.has_value(); });
    return *answer;
  }
  QString At(const QString& path) const { return Server.Address("/").toString().chopped(1) + path; }

  HttpServer Server;
  std::shared_ptr<HTTPProxy> Proxy = std::make_shared<HTTPProxy>();
};

TEST_F(PageRequests, GoOnlyWhereTheItemAllows) {
  Server.Route("/api/*", HttpResponse{.Status = 404, .Body = "none", .Headers = {{"X-Kind", "a"}}});
  Server.Route("/other", HttpResponse{.Body = "secret"});
  Server.Route("/api/away", HttpResponse{.Status = 302, .Headers = {{"Location", "/other"}}});
  Proxy->AddWhiteList({"no host at all", "ftp://127.0.0.1/", At("/api/index")});
  const struct {
    const char* Why;
    QString Method;
    QString Url;
    QString Headers;
    const char* Status;
  } cases[] = {
      {"allowed, and the server's own answer", "get", At("/api/x"), "", "404"},
      {"no method", "", At("/api/x"), "", "405"},
      {"no address", "GET", "api/x", "", "400"},
      {"headers that are none", "GET", At("/api/x"), "[1]", "400"},
      {"another folder", "GET", At("/other"), "", "403"},
      {"climbs out", "GET", At("/api/../other"), "", "403"},
      {"climbs out by escapes", "GET", At("/api/%2e%2E/other"), "", "403"},
      {"climbs out behind an escaped slash", "GET", At("/api/..%2fother"), "", "403"},
      {"is led out by the server", "GET", At("/api/away"), "", "403"},
      {"a file", "GET", "file:///etc/passwd", "", "403"},
      {"another host's name", "GET", At("/api/x"), R"({"Host": "bank"})", "500"},
      {"a header that begins a new line", "GET", At("/api/x"), R"({"X-A\n": "1"})", "500"},
  };
  for (const auto& c : cases) EXPECT_EQ(Send(c.Method, c.Url, c.Headers).StatusCode, c.Status) << c.Why;
  EXPECT_ANY_THROW(Proxy->SendHTTPRequest("GET IT", At("/api/x"), "", "", "f"));
}

TEST_F(PageRequests, CarryTheirBodyAndBringTheAnswer) {
  Server.Route("/api", [](const HttpRequest& request) {
    return HttpResponse{.Body = request.Method + ' ' + request.Headers["content-type"] + ' ' + request.Headers["x-a"] +
                                ' ' + request.Body,
                        .Headers = {{"x-kind", "a"}}};
  });
  Proxy->AddWhiteList({At("/")});
  const auto answer = Send("put", At("/api"), R"({"content-type": "application/json", "X-A": "1"})", "é");
  EXPECT_EQ(answer.Content, QString("PUT application/json; charset=utf-8 1 é"));
  EXPECT_EQ((*answer.Headers)["x-kind"], "a");
  EXPECT_EQ(answer.FunctionName, "f");
  Server.Route("/form", HttpResponse{.Status = 302, .Headers = {{"Location", "/api"}}});
  EXPECT_EQ(Send("post", At("/form"), {}, "é").Content, "GET   ") << "the answer to a form";
  EXPECT_EQ(Send("POST", At("/api"), R"({"Content-Type": "text/plain; charset=x"})", "é").StatusCode, "500");
}

}  // namespace
