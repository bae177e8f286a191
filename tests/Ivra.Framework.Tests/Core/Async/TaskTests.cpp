#include <gmock/gmock.h>
#include <QCoreApplication>
#include <QScopeGuard>
#include <QSemaphore>
#include <QTimer>
#include <thread>

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

Task<int> failAsync() {
  co_await Yield();
  throw Exception("broken");
}

TEST(Task, AwaitersResumeInOrderAndNeverInsideTheCallThatFinishesIt) {
  const TaskSource<QString> source;
  QStringList heard;
  const auto listen = [&](QString name) -> Task<> { heard << name + co_await source.GetTask(); };
  const auto both = WhenAll({listen("first "), listen("second ")});

  source.SetResult("answer");
  EXPECT_THAT(heard, IsEmpty());
  EXPECT_FALSE(source.SetResult("too late"));
  WaitFor(both);
  EXPECT_THAT(heard, ElementsAre("first answer", "second answer"));
}

/// Counts how often posted work has to ask the event loop for a turn: a frame may come before each.
struct TurnCounter : QObject {
  TurnCounter() { qApp->installEventFilter(this); }
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::User) ++Turns;
    return false;
  }
  int Turns = 0;
};

TEST(Task, AChainOfShortStepsTakesFewTurnsOfTheEventLoop) {
  const TurnCounter counter;
  WaitFor([]() -> Task<> {
    for (int step = 0; step < 200; ++step) co_await Yield();
  }());
  EXPECT_LT(counter.Turns, 100);
}

TEST(Task, UrgentWorkWaitsNeitherForAFullPoolNorForAFullQueue) {
  QSemaphore copies;
  const int threads = QThreadPool::globalInstance()->maxThreadCount();
  const auto goOn = qScopeGuard([&] { copies.release(2 * threads); });
  std::vector<Task<>> others;
  for (int i = 0; i < 2 * threads; ++i) others.push_back(RunInBackground([&] { copies.acquire(); }));
  int steps = 0;
  const auto busy = [&]() -> Task<> {
    for (int step = 0; step < 10; ++step, ++steps) co_await Yield();
  };
  for (int i = 0; i < 100; ++i) others.push_back(busy());

  std::optional<int> stepsBefore;
  const auto backUpAsync = [&]() -> Task<> {
    for (int step = 0; step < 5; ++step) co_await Yield();
    stepsBefore = steps;
    co_await Framework::RunUrgently([] {});
  };
  const Task<> backup = [&] {
    const Framework::UrgentScope scope;
    return backUpAsync();
  }();
  WaitFor(backup);
  EXPECT_EQ(stepsBefore, 0);
  copies.release(2 * threads);
  WaitFor(WhenAll(others));
}

TEST(Task, UrgentWorkGoesOnWhileEverMoreJobsHang) {
  QSemaphore share;
  std::vector<Task<>> hanging;
  const auto hang = [&](int jobs) {
    for (int i = 0; i < jobs; ++i) hanging.push_back(RunInBackground([&] { share.acquire(); }));
  };
  const auto answer = qScopeGuard([&] { share.release(int(hanging.size())), Settle(); });
  hang(QThreadPool::globalInstance()->maxThreadCount());
  WaitFor(Framework::RunUrgently([] {}));
  hang(1);
  WaitFor(Framework::RunUrgently([] {}));
}

TEST(Task, OnlyAFailureThatNobodyLookedAtIsLogged) {
  const LogRecorder log;
  EXPECT_THROW(WaitFor(failAsync()), Exception);
  std::ignore = TaskSource<>().GetTask();  // Cancelled: no failure.
  Settle();
  EXPECT_THAT(log.Lines(), IsEmpty());

  std::ignore = failAsync();
  Settle();
  EXPECT_THAT(log.Lines(), ElementsAre("Error Task > A task failed and nobody looked. (broken)"));
}

TEST(Task, ASourceThatDiesUnansweredCancelsItsWaiters) {
  std::optional<TaskSource<int>> source(std::in_place);
  const auto waiter = [](Task<int> answer) -> Task<int> { co_return co_await answer; }(source->GetTask());
  source.reset();
  EXPECT_THROW(WaitFor(waiter), OperationCanceledException);
}

TEST(Task, ASourceThatDiesOnAForeignThreadCancelsItsWaitersAtHome) {
  auto source = std::make_unique<TaskSource<int>>();
  const Task<int> answer = source->GetTask();
  std::thread([dying = std::move(source)]() mutable { dying.reset(); }).join();
  EXPECT_FALSE(answer.IsDone());
  EXPECT_THROW(WaitFor(answer), OperationCanceledException);
}

TEST(Task, WorkRunsOnThePoolAndItsOutcomeComesHome) {
  WaitFor([]() -> Task<> {
    const auto wasHome = co_await RunInBackground([] { return std::make_unique<bool>(Framework::IsHomeThread()); });
    EXPECT_FALSE(*wasHome);
    EXPECT_TRUE(Framework::IsHomeThread());
    EXPECT_EQ(MessageOf(co_await FailureOf(RunInBackground([] { throw Exception("no disk"); }))), "no disk");
  }());
}

TEST(Task, ALongChainOfAwaitsDoesNotExhaustTheStack) {
  const TaskSource<int> source;
  Task<int> last = source.GetTask();
  for (int i = 0; i < 100'000; ++i) last = [](Task<int> before) -> Task<int> { co_return 1 + co_await before; }(last);
  source.SetResult(0);
  EXPECT_EQ(WaitFor(last), 100'000);
}

TEST(Task, WhenAllWaitsForTheRestAfterAFailure) {
  const TaskSource<int> slow;
  const auto all = WhenAll<int>({failAsync(), slow.GetTask()});
  Settle();
  EXPECT_FALSE(all.IsDone());
  slow.SetResult(1);
  EXPECT_THROW(WaitFor(all), Exception);
}

TEST(Task, AStoppedOrOverdueWaitLeavesTheTaskRunning) {
  ManualClock clock;
  const TaskSource<int> source;
  std::stop_source stop;
  const auto impatient = WaitAsync(source.GetTask(), stop.get_token());
  const auto overdue = WithTimeout(source.GetTask(), 1s, "too slow");
  const auto patient = WaitAsync(source.GetTask(), std::stop_token());

  stop.request_stop();
  clock.Advance(1s);
  EXPECT_THROW(impatient.Result(), OperationCanceledException);
  EXPECT_THROW(overdue.Result(), TimeoutException);
  source.SetResult(7);
  EXPECT_EQ(WaitFor(patient), 7);
}

TEST(Task, ADelayEndsOnTimeOrWhenStopped) {
  ManualClock clock;
  std::stop_source stop;
  const auto timely = Delay(300ms), stopped = Delay(1h, stop.get_token());
  clock.Advance(299ms);
  EXPECT_FALSE(timely.IsDone());
  clock.Advance(1ms);
  EXPECT_TRUE(timely.IsDone());
  stop.request_stop();
  EXPECT_THROW(WaitFor(stopped), OperationCanceledException);
  EXPECT_EQ(clock.PendingTimers(), 0);
}

TEST(Task, ADelayBeyondWhatATimerCountsDoesNotEndEarly) {
  LatestRun run;
  const auto far = Delay(Milliseconds(1LL << 32), run.Restart());
  WaitFor(Delay(1ms));
  EXPECT_FALSE(far.IsDone());
}

TEST(Task, OnlyAnotherThreadMayBlockOnIt) {
  const auto work = []() -> Task<> { co_await failAsync(); };
  EXPECT_THROW(Framework::WaitWithoutException(work, {}), InvalidOperationException);
  EXPECT_NO_THROW(WaitFor(RunInBackground([work] { Framework::WaitWithoutException(work, {}); })));
}

TEST(Timer, RepeatsUntilItsOwnActionStopsIt) {
  ManualClock clock;
  Timer timer;
  int ticks = 0;
  timer.StartRepeating(10ms, [&] {
    if (++ticks == 3) timer.Stop();
  });
  clock.Advance(1s);
  EXPECT_EQ(ticks, 3);
  EXPECT_FALSE(timer.IsRunning());
}

}  // namespace
}  // namespace Ivra::Testing
