
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"
#include "Ivra.UI/Services/Logging/InMemoryEventSink.h"
#include "Ivra.UI/Services/Logging/LoggerService.h"
#include "Ivra.UI/Services/Logging/RollingFile.h"
#include "Support/App/RunningApp.h"
#include "Support/FakeDesktop.h"
#include "Support/FakeUI.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

using Framework::LogEntryLevel;
using testing::ElementsAre;

TEST(LogEntry, IsWrittenWithItsLocalTimeAndFailure) {
  const UI::LogEntry entry{LogEntryLevel::Info, "UIService", "Navigate to %1"};
  const auto at = [](int offset) { return QDateTime({2024, 1, 31}, {14, 5, 9}, Qt::OffsetFromUTC, offset); };
  EXPECT_EQ(entry.ToFileText(at(3600)), "2024-01-31 14:05:09 +01:00 [INF] UIService > Navigate to %1\n");
  EXPECT_EQ(entry.ToFileText(at(-12600), std::make_exception_ptr(TimeoutException("Late."))),
            "2024-01-31 14:05:09 -03:30 [INF] UIService > Navigate to %1\nIvra.Framework.TimeoutException: Late.\n");
}

TEST(RollingFile, StartsAFileEachDayAndKeepsToItsLimits) {
  const TempFolder folder;
  folder.Write("kova20200101.log", "ancient");
  folder.Write("kova20240130.log", "ab");
  folder.Write("kova-notes.log", "mine");
  {
    UI::RollingFile file(folder / "kova.log", {.BytesPerFile = 5, .Files = 2});
    for (const char* text : {"cd", "too long"}) file.Append({2024, 1, 30}, text);
    file.Append({2024, 1, 31}, "new");
  }
  EXPECT_THAT(folder.Tree(), ElementsAre("kova-notes.log=mine", "kova20240130.log=abcd", "kova20240131.log=new"));
}

TEST(RollingFile, GoesOnOnceItsFolderIsBack) {
  const TempFolder folder;
  const FilePath obstacle = folder.Write("logs");
  UI::RollingFile file(folder / "logs/kova.log");
  const auto append = [&](const char* text) { file.Append({2024, 1, 31}, text), file.Flush(); };
  append("lost");
  QFile::remove(obstacle.ToString());
  append("cleared with the cache");
  QDir(obstacle.ToString()).removeRecursively();
  append("kept");
  EXPECT_THAT(folder.Tree(), ElementsAre("logs/kova20240131.log=kept"));
}

TEST(InMemoryEventSink, KeepsTheLatestEntriesWhateverItsListenersDo) {
  const auto sink = std::make_shared<UI::InMemoryEventSink>();
  const Subscription broken = sink->Entries().CollectionChanged.Subscribe([](const auto&) { throw Exception("No."); });
  for (const int first : {0, 100}) {
    WaitFor(RunInBackground([sink, first] {
      for (int i = first; i < first + 100; ++i) sink->Emit({LogEntryLevel::Debug, "Test", QString::number(i)});
    }));
  }
  ASSERT_EQ(sink->Entries().Count(), 150);
  EXPECT_EQ(sink->Entries()[0].ToString(), "[Debug] Test > 50");
}

TEST(LoggerService, LosesNoLineOfManyThreads) {
  const StartedApp app;
  for (int thread = 0; thread < 4; ++thread) {
    std::ignore = RunInBackground([] {
      for (int i = 0; i < 500; ++i) Logger("Pool").Debug("é {name} {{x}}");
    });
  }
  Settle();
  EXPECT_EQ(app.Log().count("[DBG] Pool > é {name} {x}"), 2000);
}

TEST(ApplicationTraces, OpensTheFolderOfTheLogOrSaysWhereItLies) {
  const auto ui = FakeUI::Install();
  const auto launcher = std::make_shared<FakeLauncher>();
  Ioc::Instance().RegisterInstance<Platform::Launcher>(launcher);
  Ioc::Instance().Register<UI::LoggerService>();
  EXPECT_THROW(WaitFor(UI::ApplicationTracesHelper::OpenTracesFolderAsync()), InvalidOperationException);
  Resolve<UI::LoggerService>()->GetLogger("Test")->Write(LogEntryLevel::Info, "Hello", {});
  const FilePath folder = ApplicationData::LocalCacheFolder() / "logs";
  WaitFor(UI::ApplicationTracesHelper::OpenTracesFolderAsync());
  EXPECT_THAT(launcher->Launched, testing::ElementsAre(folder.ToUrl()));

  launcher->Refuses = true;
  WaitFor(UI::ApplicationTracesHelper::OpenTracesFolderAsync());
  ASSERT_EQ(ui->Questions.size(), 1);
  EXPECT_TRUE(ui->Questions[0].Text.contains(folder.ToString()));
}

TEST(LocalAnalyticsClient, KeepsEventsInTheDaysFile) {
  const ManualClock clock;
  {
    const StartedApp app;
    Logger("Test").UIAction("Open", {.Properties = {{"Page", "2"}}});
  }
  QFile file((ApplicationData::LocalCacheFolder() / "analytics/events20240517.jsonl").ToString());
  ASSERT_TRUE(file.open(QFile::ReadOnly));
  const Json event = ParseJson(file.readLine());
  EXPECT_EQ(event[u"event"], "UI.Open");
  EXPECT_EQ(event[u"properties"][u"Page"], "2");
}

}  // namespace
}  // namespace Ivra::Testing
