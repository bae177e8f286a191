/*
 * Compares awaiting a tiny background job with a bare thread pool job that posts its continuation
 * back to an event loop. In both, one trip is one iteration, and the next starts only when the
 * last is home.
 */
#include <QEventLoop>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

Task<> travelOftenAsync(benchmark::State& state) {
  while (state.KeepRunning()) co_await RunInBackground([] { return 1; });
}

void Trip(benchmark::State& state) {
  QEventLoop loop;
  travelOftenAsync(state).WhenDone([&] { loop.quit(); });
  loop.exec();
}

void BareJobThatPostsBack(benchmark::State& state) {
  QEventLoop loop;
  std::function<void()> next = [&] {
    if (!state.KeepRunning()) return loop.quit();
    QThreadPool::globalInstance()->start([&] { QMetaObject::invokeMethod(&loop, next, Qt::QueuedConnection); });
  };
  next();
  loop.exec();
  // The last job may still be returning from `invokeMethod` when the loop quits, and it refers to
  // `next` and `loop`.
  QThreadPool::globalInstance()->waitForDone();
}

BENCHMARK(Trip)->UseRealTime()->Repetitions(3);
BENCHMARK(BareJobThatPostsBack)->UseRealTime()->Repetitions(3);
const Promise promise("a trip to the pool and home", Ratio("Trip", "BareJobThatPostsBack"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
