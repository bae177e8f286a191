#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/SingleTaskRunner.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::UnorderedElementsAre;

TEST(AsyncInitializer, AFailureStaysUntilTheResetWhichWaitsForTheRun) {
  int runs = 0;
  AsyncInitializer initializer([&]() -> Task<> {
    co_await Yield();
    if (++runs == 1) throw Exception("first try");
  });
  const auto first = initializer.EnsureInitializedAsync();
  EXPECT_EQ(first, initializer.EnsureInitializedAsync());

  EXPECT_THROW(WaitFor(initializer.ResetAsync()), Exception);
  EXPECT_THROW(first.Result(), Exception);
  WaitFor(initializer.EnsureInitializedAsync());
  WaitFor(initializer.EnsureInitializedAsync());
  EXPECT_EQ(runs, 2);
}

TEST(SingleTaskRunner, RequestsJoinTheRunAndAFailureKeepsTheLastResult) {
  int runs = 0;
  SingleTaskRunner<int> runner([&]() -> Task<int> {
    if (++runs == 2) throw Exception("broken");
    co_await Yield();
    co_return runs;
  });
  EXPECT_EQ(WaitFor(runner.WaitAsync()), 0);
  EXPECT_TRUE(runner.HasNeverRun());

  EXPECT_THAT(WaitFor(WhenAll<int>({runner.RunAsync(), runner.RunAsync(), runner.WaitAsync()})), ElementsAre(1, 1, 1));
  EXPECT_THROW(WaitFor(runner.RunAsync()), Exception);
  EXPECT_EQ(WaitFor(runner.WaitAsync()), 1);
  EXPECT_EQ(WaitFor(runner.RunAsync()), 3);
}

TEST(LatestRun, ARunIsStoppedByItsSuccessorAndByItsOwnersEnd) {
  std::optional<LatestRun> latest(std::in_place);
  const auto first = latest->Restart(), second = latest->Restart();
  EXPECT_TRUE(first.stop_requested());
  EXPECT_FALSE(second.stop_requested());
  latest.reset();
  EXPECT_TRUE(second.stop_requested());
}

TEST(Safe, EveryWayOfFailingIsLoggedAndNoneEscapes) {
  using Step = std::function<void()>;
  const Step works = [] {}, fails = [] { throw Exception("x"); }, cancels = [] { throw OperationCanceledException(); };
  const QString failed = "Error Safe > An exception occured during task run, context: Open (x)";
  const struct {
    Step Work, Handler, Finally;
    int Result;
    QString Steps;
    QStringList Log;
  } cases[] = {
      {works, works, works, 7, "wf", {}},
      {fails, works, works, 0, "whf", {failed}},
      {cancels, works, works, 0, "whf", {"Info Safe > task run, context: Open canceled."}},
      {fails, fails, works, 0, "whf", {failed, "Error Safe > Exception on exception handler (x)"}},
      {works, works, fails, 7, "wf", {"Error Safe > An exception occured during task finalizer, context: Open (x)"}},
  };
  for (const auto& c : cases) {
    const LogRecorder log;
    QString steps;
    const auto work = [&]() -> Task<int> {
      co_await Yield();
      steps += 'w';
      c.Work();
      co_return 7;
    };
    const auto run = Safe::Check(work, "Open")
                         .OnException([&](const SafeCheckExceptionArgs&) { steps += 'h', c.Handler(); })
                         .Finally([&] { steps += 'f', c.Finally(); })
                         .RunAsync();
    EXPECT_EQ(WaitFor(run), c.Result);
    EXPECT_EQ(steps, c.Steps);
    EXPECT_EQ(log.Lines(), c.Log);
  }
}

TEST(Safe, KeepsACapturingCoroutineAliveUntilItEnds) {
  const LogRecorder log;
  Safe::Run(QString(), [text = QString("kept").repeated(2)]() -> Task<> {
    co_await Yield();
    throw Exception(text);
  });
  Settle();
  EXPECT_THAT(log.Lines(),
              ElementsAre("Error Safe > An exception occured during task run, context: [NoContext] (keptkept)"));
}

template <class T>
struct Starter {
  std::vector<T> StartAll(const std::function<void(int)>& fail) {
    Safe::Run([&] { fail(1); });
    [&] { Safe::Forget(InvokeAsync([&] { fail(2); })); }();
    return {};
  }
};

void startOne(const std::function<void(int)>& fail) {
  Safe::Check([&] { fail(3); }).RunAndForget();
}

TEST(Safe, NamesARunAfterTheFunctionThatStartsIt) {
  const LogRecorder log;
  const auto fail = [](int number) { throw Exception(QString::number(number)); };
  Starter<int>().StartAll(fail);
  startOne(fail);
  Settle();
  const QString line = "Error Safe > An exception occured during task run, context: %1 (%2)";
  EXPECT_THAT(log.Lines(),
              UnorderedElementsAre(line.arg("StartAll", "1"), line.arg("StartAll", "2"), line.arg("startOne", "3")));
}

TEST(Safe, RunsWhereItIsTold) {
  EXPECT_TRUE(WaitFor(Safe::Check([] { return !Framework::IsHomeThread(); }).RunInBackgroundAsync()));
  bool wasHome = false;
  WaitFor(RunInBackground([&] { Safe::Check([&] { wasHome = Framework::IsHomeThread(); }).RunInUIAndForget(); }));
  EXPECT_TRUE(wasHome);
}

}  // namespace
}  // namespace Ivra::Testing
