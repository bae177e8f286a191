/*
 * Copies a folder of 1 GB with the storage service and with `cp -r`, and compares the two times.
 * Both start from the same source and an empty target. The first also records the longest time
 * that the home thread was held.
 */
#include <QProcess>
#include <QTemporaryDir>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

/// Holds "Show", which is 1 GB of a few videos and many pictures, and an empty "Target".
FilePath freshDisk() {
  static const QTemporaryDir folder;
  const FilePath disk(folder.path());
  // The folder lives as long as the process, so only the first call writes the files: 8 x 96 MB
  // and 256 x 1 MB make 1024 MB.
  if (!Disk::Exists(disk / "Show")) {
    Disk::CreateFolder(disk / "Show/Pictures");
    for (int i = 0; i < 8; ++i) Disk::WriteSafely(disk / QString("Show/%1.mp4").arg(i), QByteArray(96 << 20, 'v'));
    for (int i = 0; i < 256; ++i)
      Disk::WriteSafely(disk / QString("Show/Pictures/%1.jpg").arg(i), QByteArray(1 << 20, 'p'));
  }
  // Empties the target for each run, since `FailIfExists` doesn't allow for a "Show" left by the
  // run before.
  Disk::Delete(disk / "Target");
  Disk::CreateFolder(disk / "Target");
  return disk;
}

struct IdleDisplay final : IIOProgressInfo {
  void OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>&) override {}
};

void Copy(benchmark::State& state) {
  const FilePath disk = freshDisk();
  const HomeThreadWatch watch;
  for (auto _ : state)
    WaitFor(FolderAt(disk / "Show")
                ->CopyAsync(FolderAt(disk / "Target"), CreationCollisionOption::FailIfExists,
                            std::make_shared<IdleDisplay>()));
  state.counters["hold"] = watch.LongestHoldInMs();
}

void Cp(benchmark::State& state) {
  const FilePath disk = freshDisk();
  for (auto _ : state)
    if (QProcess::execute("cp", {"-r", (disk / "Show").ToString(), (disk / "Target").ToString()}) != 0)
      state.SkipWithError("cp failed.");
}

// One iteration a run, because the target is emptied before the loop and not within it.
BENCHMARK(Copy)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(5);
BENCHMARK(Cp)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(5);
// Time of `cp` divided by ours: 800 ms against 1000 ms gives 0.8, which just passes.
const Promise speed("speed of copying a 1 GB folder", Ratio("Cp", "Copy"), AtLeast(0.8));
const Promise hold("home thread held while copying that folder", Counter("Copy", "hold", "ms"), AtMost(8));

}  // namespace
}  // namespace Ivra::Benchmarking
