/*
 * Lists a folder of 10,000 empty files through the storage service and, for comparison, with a
 * plain directory walk that also reads each file's facts. Both use the same folder, which is
 * filled once. The first also reports the longest hold of the home thread.
 */
#include <QTemporaryDir>
#include <filesystem>

#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

FilePath crowdedFolder() {
  static const QTemporaryDir folder;
  const FilePath path(folder.path());
  using Framework::Disk::OpenFile;
  // The counter is static, so a later call finds it at 10,000 and makes no files. `CreateNew`
  // would otherwise meet names that exist.
  for (static int made = 0; made < 10'000; ++made)
    OpenFile(path / QString("Photo %1.jpg").arg(made), OpenFile::Mode::CreateNew);
  return path;
}

void List(benchmark::State& state) {
  const auto folder = FolderAt(crowdedFolder());
  double longestHold = 0;
  for (auto _ : state) {
    // A new watch for each listing; the longest hold of all rounds is kept, so one slow round is
    // enough to break the promise.
    const HomeThreadWatch watch;
    benchmark::DoNotOptimize(WaitFor(folder->GetItemsAsync()).size());
    longestHold = std::max(longestHold, watch.LongestHoldInMs());
  }
  state.counters["hold"] = longestHold;
}

void PlainWalk(benchmark::State& state) {
  const std::string folder = crowdedFolder().ToString().toStdString();
  for (auto _ : state) {
    // Made anew in each round, so that growing and freeing the list is timed too.
    std::vector<std::tuple<std::string, std::filesystem::file_status, uintmax_t, std::filesystem::file_time_type>>
        facts;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
      facts.emplace_back(entry.path(), entry.status(), entry.file_size(), entry.last_write_time());
    benchmark::DoNotOptimize(facts);
  }
}

BENCHMARK(List)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(PlainWalk)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
const Promise speed("listing 10,000 files", Ratio("List", "PlainWalk"), AtMost(2));
const Promise hold("home thread held while listing 10,000 files", Counter("List", "hold", "ms"), AtMost(8));

}  // namespace
}  // namespace Ivra::Benchmarking
