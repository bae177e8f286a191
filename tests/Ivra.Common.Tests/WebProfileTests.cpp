/*
 * Visits a local page with web profiles stored in given folders and reads from its title what an
 * earlier visit left there. Visitor profiles must leave nothing behind, an ordinary one must keep
 * local storage and cookies, and a second folder must see none of it.
 */
#include <gtest/gtest.h>

#include "Ivra.Common/Web/WebEngine.h"
#include "Ivra.Common/Web/WebRequest.h"
#include "Support/HttpServer.h"
#include "Support/TempFolder.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

TEST(WebProfile, KeepsWhatPagesStoreAndNoOtherFolderHasIt) {
  // The title is set before anything is stored, so it tells what was there on arrival: "told" at
  // first, "told 7 user=Ada" later. The max-age makes the cookie outlive the session.
  constexpr auto Page = R"(<script>
    document.title = ['told', localStorage.best, document.cookie].join(' ')
    localStorage.best = 7
    document.cookie = 'user=Ada; max-age=9999'
  </script>)";
  HttpServer site;
  // All visits use this one address, so only the profile can make a difference between them.
  const QUrl address = site.Route("/", HttpResponse{.Body = Page, .Headers = {{"Content-Type", "text/html"}}});
  Common::PrepareWebEngine();
  const TempFolder folder, other;
  const auto visit = [&](const TempFolder& storage, bool isVisitor = false) {
    const auto ignore = [](const auto&) {};
    const auto profile = Common::GetWebEngine().CreateProfile({.Folder = (storage / "Sites").ToString(),
                                                               .CacheFolder = (storage / "Cache").ToString(),
                                                               .IsForVisitors = isVisitor,
                                                               .Language = "en",
                                                               .OnRequest = ignore,
                                                               .OnCookieSet = ignore,
                                                               .OnCookieRemoved = ignore});
    // Declared after the profile, so the window and its page are destroyed before the profile they
    // use.
    WindowDriver window;
    const QQuickItem* const page =
        window.ShowQml("import Ivra.Common; WebPage { width: 400; height: 300 }",
                       {{"profile", QVariant::fromValue(profile->Object())}, {"url", address}});
    const auto title = [&] { return page->property("title").toString(); };
    // The prefix appears once the script has run, whether or not something was stored.
    WaitUntil([&] { return title().startsWith("told"); });
    return title();
  };
  // The second visitor shares the folder with the first and still finds nothing, and so does the
  // ordinary visit that follows.
  for (int visitor = 0; visitor < 2; ++visitor) EXPECT_EQ(visit(folder, true), "told");
  EXPECT_EQ(visit(folder), "told");
  // The engine stores in its own time: a visit right after the first may come too early.
  WaitUntil([&] { return visit(folder) == "told 7 user=Ada"; });
  EXPECT_EQ(visit(other), "told");
  for (const TempFolder* each : {&folder, &other})  // The engine writes it last, and would make the folder anew.
    WaitUntil([&] { return each->Has("Sites/Network Persistent State"); });
}

}  // namespace
}  // namespace Ivra::Testing
