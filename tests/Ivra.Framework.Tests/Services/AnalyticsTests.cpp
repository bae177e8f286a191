#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Analytics/IAnalyticsClient.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

using Framework::AnalyticsPolicy;
using testing::ElementsAre;
using testing::Pair;

struct RecordingClient final : Framework::IAnalyticsClient {
  void TrackEvent(const QString& name, const UIProperties& properties) override {
    Events.emplace_back(name, properties);
  }
  void TrackError(const std::exception_ptr&) override {}

  std::vector<std::pair<QString, UIProperties>> Events;
};

struct Analytics : testing::Test {
  Analytics() {
    Ioc::Instance().RegisterInstance<Framework::IAnalyticsClient>(Client);
    Ioc::Instance().RegisterInstance(Data);
  }

  LogRecorder Log;
  Logger Source{"Test"};
  std::shared_ptr<RecordingClient> Client = std::make_shared<RecordingClient>();
  std::shared_ptr<Framework::IvraAnalyticsData> Data = std::make_shared<Framework::IvraAnalyticsData>();
};

TEST_F(Analytics, TheContextLeadsAndEmptyValuesAreOnlyLogged) {
  Data->SetUIContext({{"Project", "p1"}});
  Data->Set("device", "wall");
  Source.UIAction("Open", {.Properties = {{"Project", "x"}, {"Page", "2"}, {"Note", ""}}});
  EXPECT_THAT(Log.Lines(), ElementsAre("Info Test > UI.Open [PROJECT]p1 [PAGE]2 [NOTE]"));
  EXPECT_THAT(Client->Events,
              ElementsAre(Pair("UI.Open", UIProperties{{"Project", "p1"}, {"Page", "2"}, {"device", "wall"}})));
}

TEST_F(Analytics, NothingIsSentWithoutConsentOrWithAClashingKey) {
  Data->Set("device", "wall");
  Source.UIAction("Open", {.Properties = {{"device", "mine"}}});
  EXPECT_TRUE(Log.Contains("Warn Test > Failed to track event UI.Open"));
  Data->SetPolicy(AnalyticsPolicy::Disabled);
  Source.UIAction("Close");
  EXPECT_TRUE(Log.Contains("UI.Close"));
  EXPECT_TRUE(Client->Events.empty());
}

TEST_F(Analytics, TurningAnonymousDropsPersonsAndTheNamesOfItems) {
  Data->Set("userName", "Ada", AnalyticsPolicy::EnabledAnonymous);
  EXPECT_EQ(Data->Data().size(), 1);
  Data->SetPolicy(AnalyticsPolicy::EnabledAnonymous);
  Data->Set("mail", "ada@example.org", AnalyticsPolicy::EnabledAnonymous);
  Source.UIAction("Show", {.Item = {{"Image", "salaries/1", "Salaries", ".png", "42"}}, .Instance = "i1"});
  const UIProperties sent{{"itemId", "42"}, {"item", "42"}, {"itemExtension", ".png"}, {"instance", "i1"}};
  EXPECT_THAT(Client->Events, ElementsAre(Pair("UI.Image.Show", sent)));

  Data->SetUIContext({{"Project", "Salaries", ""}});
  Source.UIAction("Open", {.Properties = {{"Folder", "Salaries", "anonym"}, {"Page", "2"}}});
  EXPECT_THAT(Client->Events.back(), Pair("UI.Open", UIProperties{{"Folder", "anonym"}, {"Page", "2"}}));
}

TEST_F(Analytics, AFailureIsToldWithItsCauseInShortValues) {
  try {
    try {
      throw TimeoutException("Late.");
    } catch (...) {
      std::throw_with_nested(ArgumentException(QString(200, 'x')));
    }
  } catch (...) {
    Source.UIException(std::current_exception(), "Save");
  }
  const UIProperties sent{{"ExceptionName", "ArgumentException"},
                          {"Message", QString(125, 'x')},
                          {"CatcherInfo", "Save"},
                          {"InnerExceptionName", "TimeoutException"},
                          {"InnerMessage", "Late."}};
  EXPECT_THAT(Client->Events, ElementsAre(Pair("UnHandledException", sent)));
}

}  // namespace
}  // namespace Ivra::Testing
