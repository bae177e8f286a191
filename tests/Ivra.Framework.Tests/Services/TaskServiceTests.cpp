#include "Ivra.Framework/Services/TaskService.h"

#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct TaskServiceTest : testing::Test {
  LogRecorder Log;
  std::shared_ptr<FakeUI> UI = FakeUI::Install();
  std::shared_ptr<ITaskService> Tasks = Resolve<ITaskService>();
};

TEST_F(TaskServiceTest, LogsAndShowsAFailureAsAsked) {
  const auto failure = std::make_exception_ptr(Exception("Disk full."));
  const auto canceled = std::make_exception_ptr(OperationCanceledException());
  const struct {
    const char* Why;
    std::exception_ptr Failure;
    bool Silent, Rethrow;
    int Logged, Shown;
  } cases[] = {
      {"a failure", failure, false, false, 1, 1},
      {"silent", failure, true, false, 1, 0},
      {"passed on after it was shown", failure, false, true, 1, 1},
      {"cancelled", canceled, false, false, 0, 0},
      {"cancelled and passed on", canceled, false, true, 0, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    const LogRecorder log;
    UI->Questions.clear();
    const Task<bool> run = Tasks->CheckAsync([&] { return FailedTask(c.Failure); }, {c.Silent, c.Rethrow, {}});
    EXPECT_EQ(WaitFor(FailureOf(run)), c.Rethrow ? c.Failure : nullptr);
    if (!c.Rethrow) EXPECT_FALSE(run.Result());
    EXPECT_EQ(log.Troubles().size(), c.Logged);
    EXPECT_EQ(UI->Messages(), QStringList(c.Shown, "Disk full."));
  }
}

TEST_F(TaskServiceTest, GivesAdviceOnlyWhereTheFailureHasNone) {
  WaitFor(Tasks->CheckAsync([] { throw Exception("The universe cannot be found. Connect its drive."); }));
  WaitFor(Tasks->CheckAsync([] { throw std::runtime_error("bad alloc"); }));
  ASSERT_EQ(UI->Questions.size(), 2);
  EXPECT_EQ(UI->Questions[0].Hint, "");
  EXPECT_EQ(UI->Questions[1].Hint, "Try again. If it happens again, ask your administrator.");
}

TEST_F(TaskServiceTest, GivesTheResultOfPlainWorkAtOnce) {
  EXPECT_EQ(Tasks->CheckAsync([] { return 7; }).Result(), 7);
  EXPECT_EQ(WaitFor(Tasks->CheckAsync([]() -> int { throw Exception("No."); })), std::nullopt);
}

TEST_F(TaskServiceTest, HidesTheIndicatorBeforeTheFailureAndEndsAfterItsDialog) {
  UI->KeepsQuestionsOpen = true;
  const TaskSource<> work;
  const Task<bool> run = Tasks->CheckWithLoadingAsync([&] { return work.GetTask(); }, "Saving…");
  ASSERT_EQ(UI->Loadings().size(), 1);
  EXPECT_EQ(UI->Loadings().front().Progress->UIMessage(), "Saving…");

  work.SetException(std::make_exception_ptr(Exception("Disk full.")));
  WaitUntil([&] { return !UI->Questions.empty(); });
  Settle();
  EXPECT_TRUE(UI->Loadings().empty());
  EXPECT_FALSE(run.IsDone());
  UI->AnswerOldest();
  EXPECT_FALSE(WaitFor(run));
}

TEST(UIProgressInfo, KeepsWhatAReportLeavesOutButForOldDetails) {
  const auto progress = std::make_shared<UIProgressInfo>();
  progress->Report("Copying", 1.5, "a.png");
  progress->Report({}, {}, "b.png");
  EXPECT_EQ(std::tuple(progress->UIMessage(), progress->Progress(), progress->Details()),
            std::tuple("Copying", 1.0, "b.png"));

  bool wasToldAtHome = false;
  const Subscription listening = progress->Changed.Subscribe([&] { wasToldAtHome = Framework::IsHomeThread(); });
  WaitFor(RunInBackground([progress] { progress->Report("Packing"); }));
  EXPECT_TRUE(wasToldAtHome);
  EXPECT_EQ(progress->Details(), "");
}

}  // namespace
}  // namespace Ivra::Testing
