/*
 * Times the first synchronization of a cloud drive with 500 folders of 99 files each, beside a
 * recursive rclone listing of the same server. Both benchmarks share the server that drive() fills
 * on its first call. FirstFeed also records the longest time the home thread was held, and the two
 * promises at the end limit the time ratio to 0.5 and the hold to 16 ms.
 */
#include "Support/DriveThread.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int Folders = 500, ItemsInEach = 99;

const DriveThread& drive() {
  static const DriveThread thread([](Testing::GraphServer& server) {
    for (int folder = 0; folder < Folders; ++folder) {
      const QString id = server.AddFolder(QString("Folder %1").arg(folder));
      for (int item = 0; item < ItemsInEach; ++item) server.AddFile(QString("Photo %1.jpg").arg(item), "x", id);
    }
  });
  return thread;
}

void FirstFeed(benchmark::State& state) {
  drive();
  double longestHold = 0;
  for (auto _ : state) {
    state.PauseTiming();
    Testing::DriveUser user(drive().Address);
    // Each round starts from an emptied cache, outside the timed part, so that the feed has to
    // bring every item.
    WaitFor(user.Local->ClearCacheAsync());
    WaitFor(user.Provider->StoreAsync());
    state.ResumeTiming();
    const HomeThreadWatch watch;
    WaitFor(user.Provider->SynchronizeAsync());
    longestHold = std::max(longestHold, watch.LongestHoldInMs());
    state.PauseTiming();
    // 500 folders and their 49,500 files make 50,000 items, and the check expects one more:
    // 50,001.
    if (WaitFor(WaitFor(user.Provider->StoreAsync())->GetAllCloudItemsAsync()).size() !=
        1 + Folders * (1 + ItemsInEach))
      state.SkipWithError("Not all items are there.");
    state.ResumeTiming();
  }
  state.counters["hold"] = longestHold;
}

void Rclone(benchmark::State& state) {
  for (auto _ : state) drive().RunRclone(state, {"lsf", "-R", "cloud:"});
}

BENCHMARK(FirstFeed)->UseRealTime()->Iterations(1)->Repetitions(3);
BENCHMARK(Rclone)->UseRealTime()->Iterations(1)->Repetitions(3);
const Promise speed("first change feed of 50,000 items, time beside rclone lsf -R", Ratio("FirstFeed", "Rclone"),
                    AtMost(0.5));
const Promise hold("first change feed, longest hold of the home thread", Counter("FirstFeed", "hold", "ms"),
                   AtMost(16));

}  // namespace
}  // namespace Ivra::Benchmarking
