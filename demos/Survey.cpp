// The start page asks a question on a web page, and the terminal prints the answers.
#include <cstdio>

#include "Support/Demo.h"
#include "Support/HttpServer.h"

using namespace Ivra;
using namespace Ivra::Testing;

namespace {

// The page doesn't define KOVA, so whatever shows it has to supply that object. The answer is
// posted before the window closes, since closing may end the script.
constexpr auto Page = R"html(<!doctype html>
<title>Survey</title>
<style>
  body { margin: 0; height: 100vh; display: grid; place-content: center; gap: 40px; color: #191a26; font: 24px Inter }
  h1 { margin: 0; font-size: 40px }
  div { display: flex; gap: 16px; justify-content: center }
  button { height: 64px; padding: 0 40px; border: 0; border-radius: 32px; color: #fff; background: #af5096; font: inherit }
</style>
<h1>How was your meeting?</h1>
<div><button onclick="answer('good')">Good</button><button onclick="answer('long')">Long</button></div>
<script>
  function answer(text) {
    KOVA.PostData(text);
    KOVA.Close();
  }
</script>)html";

}  // namespace

int main(int argc, char** argv) {
  Demo demo(argc, argv);
  HttpServer server;
  const QUrl page = server.Route("/survey", {.Body = Page, .Headers = {{"Content-Type", "text/html"}}});
  // Called from the event loop in Run. The body is printed as it came, up to the first zero byte
  // if it has one, and the reply is a default response.
  const QUrl answers = server.Route("/answers", [](const HttpRequest& request) {
    std::printf("Answer: %s\n", request.Body.constData());
    return HttpResponse();
  });

  // The addresses come from the routes above, so the settings can be put together only after the
  // server has them.
  const JsonObject popup{{"Source", page.toString()}, {"Width", 800}, {"Height", 400}};
  // One notification named "survey": a trigger of the type "Date" without details, and a single
  // step, which opens the page in a popup of 800 by 400.
  const JsonObject survey{{"Trigger", JsonObject{{"type", "Date"}, {"details", JsonObject()}}},
                          {"Steps", JsonArray{JsonObject{{"type", "WebPopup"}, {"details", popup}}}}};
  return demo.Run({{"kova", JsonObject{{"notificationAnswerAddress", answers.toString()},
                                       {"notifications", JsonObject{{"survey", survey}}}}}});
}
