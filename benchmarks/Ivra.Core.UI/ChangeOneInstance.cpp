/*
 * Times adding, duplicating and closing a single instance on boards of 50 and of 5,000, to show
 * that the cost hardly grows with the board. Board fills a project and offers the instance to work
 * on. timed() measures just the change itself, after which each benchmark undoes it, so that every
 * round meets a board of the same size. The promises allow the large board 1.5 times the time of
 * the small one.
 */
#include <chrono>

#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Support/Project/OpenProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using Testing::OpenProject;

/// A board of so many instances, and an item that has none yet.
struct Board {
  explicit Board(qint64 count) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->SetExtension<Sdk::IItemExtension>();
    Filler = OpenProject::MakeItem(kind);
    Fresh = OpenProject::MakeItem(kind);
    // Prepared ahead, so that Add does not pay for it in its first round.
    WaitFor(Fresh->EnsurePreparedAsync());
    while (Project->Workspace().Count() < count) Project.Show(Filler, {{"board.position", "0.5x0.5:480x270:0.25:0"}});
  }

  /// For good, so that the project keeps its size.
  void Drop(const std::shared_ptr<IWorkspaceItemInstance>& shown) { ItemInstance::From(shown->Instance())->Close(); }
  // With 5,000 instances this is the one at index 2,500, so neither end of the list gives an easy
  // case.
  std::shared_ptr<IWorkspaceItemInstance> Middle() { return Project->Workspace()[Project->Workspace().Count() / 2]; }

  // Declared first and so destroyed last, after the board has let go of its two items.
  OpenProject Project;
  std::shared_ptr<Core::Item> Filler, Fresh;
};

/// Only `work` counts, not what restores the board afterwards.
auto timed(benchmark::State& state, const auto& work) {
  const auto start = std::chrono::steady_clock::now();
  auto result = work();
  // The benchmarks are registered with UseManualTime, which reports only what is set here. Every
  // round must therefore pass through this function once.
  state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  return result;
}

void Add(benchmark::State& state) {
  Board board(state.range());
  // The new instance is dropped after the clock has stopped. Otherwise the next round would find
  // the item's instance instead of creating one.
  for (auto _ : state)
    board.Drop(timed(state, [&] { return board.Project->GetOrCreateWorkspaceInstance(board.Fresh); }));
}

void Duplicate(benchmark::State& state) {
  Board board(state.range());
  // The copy is dropped again at once, so the count stays at 50 or 5,000 however many rounds run.
  for (auto _ : state)
    board.Drop(timed(state, [&] { return board.Project->DuplicateWorkspaceInstanceAsync(board.Middle()).Result(); }));
}

/// One from the middle of the board goes to the history.
void Close(benchmark::State& state) {
  Board board(state.range());
  for (auto _ : state) {
    const auto closed = timed(state, [&] {
      const auto shown = board.Middle();
      board.Project->RemoveFromWorkspace(shown);
      return shown;
    });
    // Puts the closed instance back outside the timed part, which restores the count for the next
    // round.
    board.Project->CreateWorkspaceInstance(closed->Instance());
  }
}

BENCHMARK(Add)->Arg(50)->Arg(5000)->UseManualTime()->Repetitions(9);
BENCHMARK(Duplicate)->Arg(50)->Arg(5000)->UseManualTime()->Repetitions(9);
BENCHMARK(Close)->Arg(50)->Arg(5000)->UseManualTime()->Repetitions(9);
const Promise adding("adding an instance to 5,000 and to 50", Ratio("Add/5000", "Add/50"), AtMost(1.5));
const Promise duplicating("duplicating one of 5,000 and of 50", Ratio("Duplicate/5000", "Duplicate/50"), AtMost(1.5));
const Promise closing("closing one of 5,000 and of 50", Ratio("Close/5000", "Close/50"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
