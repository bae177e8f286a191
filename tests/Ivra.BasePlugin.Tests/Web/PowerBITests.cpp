#include <gmock/gmock.h>

#include "Ivra.BasePlugin/PowerBI/PowerBIItemViewModel.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Support/Authority.h"
#include "Support/Board/ServedBoard.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"

namespace {

using namespace Ivra;
using namespace Ivra::Testing;
using BasePlugin::PowerBIItemViewModel, BasePlugin::PowerBIViewModel;

/// The service, and an authority at which the user signs in. The embedded page tells what it was sent.
struct PowerBI : testing::Test {
  PowerBI() {
    HttpServer& server = Login.Server;
    server.Route("/powerbi/v1.0/myorg/reports", [this](const HttpRequest& request) {
      const QByteArray token = request.Headers["authorization"];
      if (!token.startsWith("Bearer access-") || token == Expired) return HttpResponse{.Status = 401};
      return Answers.size() > 1 ? Answers.takeFirst() : Answers.first();
    });
    server.Route("/embed", HttpResponse{.Body = R"(<title>-</title><script>
        addEventListener('message', ({data}) => fetch('/told', {method: 'POST', body: JSON.stringify(data)}))</script>)",
                                        .Headers = {{"Content-Type", "text/html"}}});
    server.Route("/told", [this](const HttpRequest& request) {
      Told = ParseJson(request.Body);
      return HttpResponse();
    });
    Answers = {reports({{"1", "Sales </script>{REPORT_TOKEN}"}, {"2", "Stock"}})};

    Ioc::Instance().RegisterInstance<Platform::ISecretStore>(std::make_shared<MemorySecretStore>());
    const JsonObject settings{{"authority", Login.Base()},
                              {"powerBI", server.Address("/powerbi/").toString()},
                              {"clientIds", JsonObject{{"powerBI", "our-id"}}}};
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                      PrintJson(JsonObject{{"kova", JsonObject{{"accounts", JsonObject{{"microsoft", settings}}}}}}));
    Board.emplace();
    Ioc::RegisterDefault<BasePlugin::PowerBIService>();
    Board->Project.Register<BasePlugin::PowerBIPlugin>();
    Board->Project.Register<BasePlugin::PowerBIItemPlugin>();
    Board->Project.Write("reports.powerbi/_meta.json", "{}");
  }

  HttpResponse reports(const QList<std::pair<const char*, const char*>>& all) const {
    JsonArray list;
    for (const auto& [id, name] : all)
      list.append(JsonObject{
          {"id", id}, {"name", name}, {"embedUrl", Login.Server.Address("/embed").toString() + "?reportId=" + id}});
    return {.Body = PrintJson(JsonObject{{"value", list}})};
  }
  PowerBIViewModel& ShowList() {
    const UI::BoardItem& item = Board->Show("reports.powerbi", {{400, 300}, {480, 360}});
    auto& list = dynamic_cast<PowerBIViewModel&>(*item.Instance().ExtensionView());
    WaitUntil([&] { return !list.Loading(); });
    return list;
  }

  Authority Login;
  QByteArray Expired;
  QList<HttpResponse> Answers;
  Framework::Json Told;
  LogRecorder Log;
  std::optional<ServedBoard> Board;
};

TEST_F(PowerBI, AReportOfTheListIsEmbeddedWithATokenThatIsRenewedAndKeptNowhere) {
  const PowerBIViewModel& list = ShowList();
  EXPECT_EQ(list.Items(), (QStringList{"Sales </script>{REPORT_TOKEN}", "Stock"}));
  Board->Hands.SavePicture("reports");
  Expired = "Bearer access-1";
  Board->Hands.Tap("Sales </script>{REPORT_TOKEN}");
  WaitUntil([&] { return !Told.IsNull(); });
  EXPECT_EQ(Told["url"], Framework::Json("/report/load"));
  EXPECT_EQ(Told["body"]["accessToken"], Framework::Json("access-2"));
  EXPECT_EQ(Told["body"]["id"], Framework::Json("1"));

  const auto& viewer = *(*Board)->AllItems().back();
  auto& model = dynamic_cast<PowerBIItemViewModel&>(*viewer.Instance().ExtensionView());
  WaitUntil([&] { return !model.IsLoading(); });
  Board->Hands.SavePicture("report");
  EXPECT_EQ(model.Title(), "Sales </script>{REPORT_TOKEN}");
  EXPECT_TRUE(model.IsToggleMode());
  EXPECT_FALSE(PrintJson(viewer.Instance().Data().GetInternalStore()).contains("access-"));
  EXPECT_FALSE(Log.Contains("access-"));
}

TEST_F(PowerBI, NobodySeesTheReportsOfWhoeverHasSignedOut) {
  EXPECT_EQ(ShowList().Items().size(), 2);
  std::dynamic_pointer_cast<FakeUI>(Resolve<IDialogService>())->Answers = {DialogResult::Primary};
  WaitFor(Resolve<IMicrosoftAccountsService>()->ManageAccountsAsync());
  Login.Behaviour = Authority::User::Declines;
  EXPECT_EQ(ShowList().ErrorMessage(), "Could not obtain an access token");
}

TEST_F(PowerBI, SaysWhatWentWrong) {
  HttpResponse half = reports({{"1", "Sales"}});
  half.SendOnly = 10;
  Login.Behaviour = Authority::User::Declines;
  EXPECT_EQ(ShowList().ErrorMessage(), "Could not obtain an access token");
  Login.Behaviour = Authority::User::SignsIn;
  const struct {
    const char* Why;
    HttpResponse Answer;
    const char* Message;
  } cases[] = {{"no reports", reports({}), "No reports found"},
               {"refused", {.Status = 403}, "Power BI has refused: Forbidden"},
               {"half an answer", half, "Power BI cannot be reached."},
               {"no JSON", {.Body = "<html>"}, "Power BI has given an answer that cannot be read."}};
  for (const auto& [why, answer, message] : cases) {
    Answers = {answer};
    EXPECT_EQ(ShowList().ErrorMessage(), message) << why;
  }
  const QByteArray wait = "0";
  Answers = {{.Status = 429, .Headers = {{"Retry-After", wait}}}, reports({{"1", "Sales"}})};
  EXPECT_EQ(ShowList().Items(), QStringList("Sales")) << "asked to come again";
}

}  // namespace
