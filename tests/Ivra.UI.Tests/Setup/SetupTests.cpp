#include <QDirIterator>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Analytics/IAnalyticsClient.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Support/App/RunningApp.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;

TEST(Setup, RunsEachStageOnceAndInOrderWhenItIsAskedFor) {
  QStringList steps;
  const auto plugins = [&](QString name) { return UI::PluginAssembly{name, [&steps, name](auto&) { steps << name; }}; };
  const StartedApp app(
      {{plugins("cloud")}, {plugins("office")}, {plugins("base"), plugins("3d")}, [&] { steps << "hook"; }});
  Settle();
  EXPECT_EQ(steps, QStringList());

  const auto stages = Resolve<UI::IStartStages>();
  WaitFor(WhenAll({stages->EnsureShellInitializedAsync(), stages->EnsureShellInitializedAsync()}));
  EXPECT_THAT(steps, ElementsAre("cloud", "office", "hook"));
  WaitFor(stages->EnsureShellFullyInitializedAsync());
  EXPECT_THAT(steps, ElementsAre("cloud", "office", "hook", "base", "3d"));
}

TEST(Setup, AStageThatFailedStaysFailed) {
  int runs = 0;
  const StartedApp app({.OnShellInitializing = [&] { ++runs, throw Exception("No."); }});
  const auto stages = Resolve<UI::IStartStages>();
  EXPECT_THROW(WaitFor(stages->EnsureShellInitializedAsync()), Exception);
  EXPECT_THROW(WaitFor(stages->EnsureShellFullyInitializedAsync()), Exception);
  EXPECT_NO_THROW(WaitFor(stages->EnsureMinimalServicesInitializedAsync()));
  EXPECT_EQ(runs, 1);
}

TEST(Setup, ReportsAFailureThatNobodyLookedAtOnlyWithConsentAndShowsNothing) {
  struct Client final : Framework::IAnalyticsClient {
    void TrackEvent(const QString&, const Framework::UIProperties&) override {}
    void TrackError(const std::exception_ptr& failure) override { Errors << MessageOf(failure); }
    QStringList Errors;
  };
  const auto client = std::make_shared<Client>();
  Ioc::Instance().RegisterInstance<Framework::IAnalyticsClient>(client);
  const StartedApp app;
  const auto failUnseen = [](const char* message) {
    std::ignore = FailedTask(std::make_exception_ptr(Exception(message)));
    Settle();
  };

  failUnseen("First.");
  Resolve<Framework::IvraAnalyticsData>()->SetPolicy(Framework::AnalyticsPolicy::Disabled);
  failUnseen("Second.");
  EXPECT_THAT(client->Errors, ElementsAre("First."));
  EXPECT_THAT(app.Log(), testing::Contains("[FTL] Setup > UnHandledException: Ivra.Framework.Exception: Second."));
  EXPECT_FALSE(app.Shell().HasOpenPopups());
}

TEST(StringTables, FrenchHasEveryEnglishText) {
  const auto keysOf = [](const QString& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? ParseJsonObject(file.readAll()).Names() : QStringList();
  };
  for (QDirIterator table(":/Ivra", {"en.json"}, QDir::Files, QDirIterator::Subdirectories); table.hasNext();) {
    const QString english = table.next();
    EXPECT_THAT(keysOf(table.fileInfo().path() + "/fr.json"), testing::UnorderedElementsAreArray(keysOf(english)))
        << english;
  }
}

TEST(StringTables, FrenchSignsAreNeverCutOffFromTheirWords) {
  for (QDirIterator table(":/Ivra", {"fr.json"}, QDir::Files, QDirIterator::Subdirectories); table.hasNext();) {
    QFile file(table.next());
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const JsonObject texts = ParseJsonObject(file.readAll());
    for (const QString& key : texts.Names())
      EXPECT_FALSE(texts[key].ToText().contains(QRegularExpression("« | [»:;?!%]"))) << key.toStdString();
  }
}

}  // namespace
}  // namespace Ivra::Testing
