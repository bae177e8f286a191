#include "Ivra.Framework/Core/Async/AsyncLock.h"

#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct AsyncLockTest : testing::Test {
  /// Notes "+name" on entering and "-name" on leaving, with an await between.
  Task<> VisitAsync(QString name, std::function<Task<>()> meanwhile = Yield, std::stop_token token = {}) {
    const auto hold = co_await Lock.LockAsync(token);
    Visits += '+' + name;
    co_await meanwhile();
    Visits += '-' + name;
  }

  AsyncLock Lock;
  QString Visits;
};

TEST_F(AsyncLockTest, StrangersEnterOneAtATime) {
  WaitFor(WhenAll({VisitAsync("a"), VisitAsync("b"), VisitAsync("c")}));
  EXPECT_EQ(Visits, "+a-a+b-b+c-c");
  EXPECT_FALSE(Lock.IsHeld());
}

TEST_F(AsyncLockTest, TheHolderEntersAgainAndAgainWhileAStrangerWaits) {
  const auto holder = VisitAsync("a", [this]() -> Task<> {
    co_await Yield();
    co_await VisitAsync("1");
    for (int i = 0; i < 2; ++i) const auto again = co_await Lock.LockAsync();
    co_await VisitAsync("2");
  });
  WaitFor(WhenAll({holder, VisitAsync("b")}));
  EXPECT_EQ(Visits, "+a+1-1+2-2-a+b-b");
}

TEST_F(AsyncLockTest, ChildrenStartedSideBySideTakeTurns) {
  WaitFor(VisitAsync("a", [this] { return WhenAll({VisitAsync("1"), VisitAsync("2")}); }));
  EXPECT_EQ(Visits, "+a+1-1+2-2-a");
}

TEST_F(AsyncLockTest, AChildThatOutlivesItsParentStillKeepsStrangersOut) {
  const TaskSource<> childMayEnd;
  WaitFor(VisitAsync("a", [&] {
    std::ignore = VisitAsync("1", [&] { return childMayEnd.GetTask(); });
    return Yield();
  }));
  const auto stranger = VisitAsync("b");
  Settle();
  childMayEnd.SetResult();
  WaitFor(stranger);
  EXPECT_EQ(Visits, "+a+1-a-1+b-b");
}

TEST_F(AsyncLockTest, ACancelledWaiterAndAFailedHolderHoldNothing) {
  std::stop_source stop;
  const auto failing = VisitAsync("a", []() -> Task<> {
    co_await Yield();
    throw Exception("broken");
  });
  const auto cancelled = VisitAsync("b", Yield, stop.get_token());
  stop.request_stop();
  WaitFor(VisitAsync("c"));
  EXPECT_THROW(WaitFor(failing), Exception);
  EXPECT_THROW(WaitFor(cancelled), OperationCanceledException);
  EXPECT_EQ(Visits, "+a+c-c");
}

}  // namespace
}  // namespace Ivra::Testing
