/*
 * Times opening a universe of 5,000 items in the editor, against reading the same files as a plain
 * source. Both use one set of files, written on first use. The editor's benchmark also reports the
 * longest time for which opening held the home thread.
 */
#include "EditedFolder.h"
#include "Support/HomeThreadWatch.h"

namespace Ivra::Benchmarking {
namespace {

/// 5,000 items in 200 folders.
const TempFolder& universe() {
  static const struct Filled : TempFolder {
    Filled() {
      // 200 folders and 200 * 24 = 4,800 films make 5,000 items. The leading numbers run from 0 to
      // 19 and repeat, so ten folders share each of them: folder 23 is called "3 - Chapter 23".
      for (int folder = 0; folder < 200; ++folder)
        for (int item = 0; item < 24; ++item)
          Write(QString("Show/%1 - Chapter %2/%3 - Film.mp4").arg(folder % 20).arg(folder).arg(item));
    }
  } files;
  return files;
}

void OpenToEdit(benchmark::State& state) {
  // Writes the files before the clock starts.
  universe();
  double hold = 0;
  for (auto _ : state) {
    const HomeThreadWatch watch;
    const auto editor = Edit(universe(), "Show");
    // Read before the cleanup, so that a hold during that doesn't count. The largest value of all
    // passes is kept.
    hold = std::max(hold, watch.LongestHoldInMs());
    state.PauseTiming();
    WaitFor(editor->CleanupAsync());
    state.ResumeTiming();
  }
  state.counters["hold"] = hold;
}

void OpenToRead(benchmark::State& state) {
  for (auto _ : state) {
    const HomeThreadWatch watch;  // It takes a little time itself.
    auto source = Read(universe(), "Show");
    state.PauseTiming();
    // Released while the clock stands, as the editor's cleanup is above.
    source.reset();
    state.ResumeTiming();
  }
}

BENCHMARK(OpenToEdit)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(OpenToRead)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
const Promise speed("opening 5,000 items to edit them, beside reading", Ratio("OpenToEdit", "OpenToRead"), AtMost(1.5));
const Promise hold("the longest hold while they open", Counter("OpenToEdit", "hold", "ms"), AtMost(8));

}  // namespace
}  // namespace Ivra::Benchmarking
