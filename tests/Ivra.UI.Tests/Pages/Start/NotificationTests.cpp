#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationsStore.h"
#include "StartPageFixture.h"
#include "Support/FakeNetwork.h"
#include "Support/HttpServer.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

using enum UI::NotificationResultStatus;

Json banner(const QString& message) {
  const JsonObject translations{{"de", JsonObject{{"Message", "Hallo"}}}, {"en", JsonObject{{"Message", message}}}};
  return JsonObject{{"type", "InApp"}, {"details", JsonObject{{"Translations", translations}}}};
}

Json popup(JsonObject details) { return JsonObject{{"type", "WebPopup"}, {"details", std::move(details)}}; }

Json notification(JsonArray steps, int retryDays = 0) {
  return JsonObject{{"Trigger", JsonObject{{"type", "Date"}, {"details", JsonObject{{"Date", "01/01/2020"}}}}},
                    {"Steps", std::move(steps)},
                    {"RetryAfterDaysOnFailure", retryDays}};
}

class Notifications : public StartPage {
 protected:
  void Restart(const JsonObject& notifications, const QByteArray& moreSettings = {}, bool isOnline = true) {
    App.reset();
    Network = std::make_shared<FakeNetwork>();
    Network->SetOnline(isOnline);
    Ioc::Instance().RegisterInstance<Platform::INetworkStatus>(Network);
    Start(moreSettings + R"("notificationAnswerAddress": ")" + Server.Address("/answers").toEncoded() +
          R"(", "notifications": )" + PrintJson(notifications));
  }
  /// A banner slides in as it fades in: before that has ended, a finger may miss.
  void Tap(const QString& name) {
    WaitUntil([&] {
      const QQuickItem* item = App->Find(name);
      while (item && item->opacity() == 1) item = item->parentItem();
      return !item;
    });
    StartPage::Tap(name);
  }
  bool IsShown() const {
    Settle();
    return App->Property("notificationsPresenter", "view").value<QQuickItem*>();
  }
  static UI::NotificationResultStatus StatusOf(const QString& key) {
    return UI::NotificationsStore().GetHistory().value(key, {.Status = InProgress}).Status;
  }

  HttpServer Server;
  std::shared_ptr<FakeNetwork> Network;
};

TEST_F(Notifications, ComeOneAtATimeAndNeverReturnOnceAnswered) {
  const JsonObject all{{"tour", notification({banner("First"), banner("Second")}, 1)},
                       {"news", notification({banner("Third"), banner("Never")}, 1)}};
  Restart(all);
  App->SavePicture("notification");
  Network->SetOnline(true);
  App->Find("First");
  Tap("Ok");
  App->Find("Second");
  Tap("Ok");
  App->Find("Third");
  Tap("Cancel");
  EXPECT_FALSE(IsShown());
  EXPECT_EQ(StatusOf("tour"), Completed);
  EXPECT_EQ(StatusOf("news"), CanceledByUser);

  Res::SetCurrentCulture("fr-FR");
  Restart(all);
  EXPECT_FALSE(IsShown());
}

TEST_F(Notifications, WaitForTheNetworkAndTheStartPageAndSpareAKiosk) {
  const JsonObject all{{"news", notification({banner("News")})}};
  Restart(all, R"("kiosk": true,)");
  EXPECT_FALSE(IsShown());

  Restart(all, {}, false);
  Tap("Settings");
  Network->SetOnline(true);
  EXPECT_FALSE(IsShown());
  Tap("Back");
  App->Find("News");

  Tap("Settings");  // Unanswered, it goes with the page and comes back with it.
  EXPECT_FALSE(IsShown());
  Tap("Back");
  App->Find("News");
}

TEST_F(Notifications, OneThatFailedWaitsForItsDayOrForEver) {
  Restart({{"once", notification({banner("Once")})}, {"again", notification({banner("Again")}, 2)}}, {}, false);
  ManualClock time;
  Network->SetOnline(true);
  time.Advance(30s);
  App->Find("Again");
  time.Advance(30s);
  EXPECT_EQ(StatusOf("once"), Failed);

  time.Advance(47h);
  Network->SetOnline(true);
  EXPECT_FALSE(IsShown());
  time.Advance(1h);
  Network->SetOnline(true);
  App->Find("Again");
}

TEST(NotificationsStore, WritesDatesWithTheirOffsetAndDropsWhatItCannotRead) {
  const ApplicationDataContainer container("kova.notifications");
  const QString date = "2024-05-17T10:30:00+02:00";
  container.SetValue("text", "Completed");
  container.SetValue("shown", JsonObject{{"AnswerDate", date}, {"Status", "inprogress"}});
  container.SetValue("undated", JsonObject{{"AnswerDate", date}, {"Status", "Failed"}, {"NextDate", "17 mai"}});
  UI::NotificationsStore().Save("good", {QDateTime::fromString(date, Qt::ISODate), Completed});

  EXPECT_THAT(UI::NotificationsStore().GetHistory().keys(), testing::ElementsAre("good"));
  EXPECT_EQ(container.Values(), JsonObject({{"good", JsonObject{{"AnswerDate", date}, {"Status", "Completed"}}}}));
}

TEST_F(Notifications, AWebPopUpEndsByWhatBecameOfItsPageAndItsAnswer) {
  const auto page = [](const QString& script) { return "<h1>Survey</h1><script>" + script + "</script>"; };
  const auto serve = [&](HttpServer& server, const QString& path, const QString& script) {
    return server
        .Route(path, {.Body = page(script).toUtf8(), .Headers = {{"Content-Type", "text/html; charset=utf-8"}}})
        .toString();
  };
  QStringList answers;
  Server.Route("/answers", [&](const HttpRequest& request) -> HttpResponse {
    answers << QString::fromUtf8(request.Body);
    return {.Status = request.Body == "lost" ? 500 : 200};
  });
  HttpServer stranger;
  serve(Server, "/en", "kova = KOVA; kova.postData('é\\n' + kova.getCulture()); kova.close()");
  const QString toStranger = "location = '" + serve(stranger, "/", "KOVA.PostData('forged'); KOVA.Close()") + "'";
  const struct {
    const char* Key;
    JsonObject Details;
    UI::NotificationResultStatus Status;
  } cases[] = {
      {"text", {{"Content", page("KOVA.PostData(KOVA.GetCulture()); KOVA.PostData('twice')")}}, Completed},
      {"site", {{"Source", Server.Address("/").toString() + "{Culture}"}, {"AutoClose", true}}, Completed},
      {"unsent", {{"Content", page("KOVA.PostData('lost')")}}, Failed},
      {"stranger", {{"Source", serve(Server, "/away", toStranger)}, {"RequiresResult", true}}, CanceledByUser},
      {"missing", {{"Source", Server.Address("/missing").toString()}}, Failed},
      {"file", {{"Source", Elsewhere.Write("page.html", page("KOVA.Close()").toUtf8()).ToUrl().toString()}}, Failed},
  };
  JsonObject all;
  for (const auto& c : cases) all.Set(c.Key, notification({popup(c.Details)}));
  all.Set("closed", notification({banner("Last"), popup({{"Content", "<body bgcolor=lime>Hello"}})}));
  Restart(all);

  WaitUntil([&] { return App->TryFind("Last"); });
  for (const auto& c : cases) EXPECT_EQ(StatusOf(c.Key), c.Status) << c.Key;
  EXPECT_THAT(answers, testing::ElementsAre("en", "é\nen", "lost"));

  Tap("Ok");
  WaitUntil([&] { return App->Picture().pixelColor(960, 540) == Qt::green; });
  App->SavePicture("notification-web");
  Tap("closeButton");
  WaitUntil([&] { return StatusOf("closed") == Completed; });
}

}  // namespace
}  // namespace Ivra::Testing
