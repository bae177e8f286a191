/*
 * Times moving the first of 1,000 films down by one, and undoing that, against renaming the same
 * files directly. In the two editor benchmarks one half of the pair is timed and the other
 * restores the start with the clock stopped. The direct version adds one flush and one reading of
 * the folder.
 */
#include <QDir>

#include "EditedFolder.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int Items = 1000;

void fill(const TempFolder& files) {
  for (int i = 0; i < Items; ++i) {
    files.Write(QString("Show/Films/Film %1.mp4").arg(i));
    // Each film has a side file, so there are 2,000 files to rename for 1,000 items.
    files.Write(QString("Show/Films/Film %1_meta.txt").arg(i), "name = Spring");
  }
}

std::shared_ptr<ItemEditor> firstOf(const UniverseEditor& editor) {
  // Goes from the root to "Films", its one child, and from there to the first film. It is looked
  // up again in each pass, since moves and undos change the order.
  return ItemEditor::From(editor.RootItem()->Children()[0]->Children()[0]);
}

/// Of unnumbered items, so that all get a new name.
void MoveDown(benchmark::State& state) {
  const TempFolder files;
  fill(files);
  const auto editor = Edit(files, "Show");
  for (auto _ : state) {
    WaitFor(firstOf(*editor)->CreateMoveDownAction()->DoAsync());
    state.PauseTiming();
    // Gives the films their unnumbered names back, so that the next pass has all of them to rename
    // again.
    WaitFor(editor->History()->UndoAsync());
    state.ResumeTiming();
  }
  WaitFor(editor->CleanupAsync());
}

void UndoMoveDown(benchmark::State& state) {
  const TempFolder files;
  fill(files);
  const auto editor = Edit(files, "Show");
  for (auto _ : state) {
    state.PauseTiming();
    // Prepares the move that the timed undo then takes back, so each pass has exactly one to undo.
    WaitFor(firstOf(*editor)->CreateMoveDownAction()->DoAsync());
    state.ResumeTiming();
    WaitFor(editor->History()->UndoAsync());
  }
  WaitFor(editor->CleanupAsync());
}

/// What cannot be saved: the renames themselves, one flush and one reading.
void BareRenames(benchmark::State& state) {
  const TempFolder files;
  fill(files);
  const QString folder = (files / "Show/Films").ToString() + '/';
  // Listed once, with the original names. Both directions build their paths from this list: "Film
  // 7.mp4" becomes "1 - Film 7.mp4" and then returns.
  const auto names = QDir(folder).entryList(QDir::Files);
  const auto renameAll = [&](const QString& from, const QString& to) {
    for (const QString& name : names)
      if (std::rename(qPrintable(folder + from + name), qPrintable(folder + to + name)) != 0)
        state.SkipWithError("A rename failed.");
  };
  for (auto _ : state) {
    renameAll("", "1 - ");
    // One flush after all renames, rather than one for each.
    Disk::Flush(FilePath(folder));
    benchmark::DoNotOptimize(Read(files, "Show/Films"));
    state.PauseTiming();
    // Restores the names outside the timing, so that the next pass finds its source files.
    renameAll("1 - ", "");
    state.ResumeTiming();
  }
}

BENCHMARK(MoveDown)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(UndoMoveDown)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(BareRenames)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
const Promise speed("\"Move down\" among 1,000 items beside its bare renames", Ratio("MoveDown", "BareRenames"),
                    AtMost(2));
const Promise undo("undoing that beside the same", Ratio("UndoMoveDown", "BareRenames"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
