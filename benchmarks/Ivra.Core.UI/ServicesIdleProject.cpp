/*
 * Watches an unchanged project for two commit periods and counts disk changes and thread wake-ups.
 * The project is shown and left alone until its start-up work should be over, and only then does
 * the counting begin. Both promises demand zero beyond the wake-ups of the service's own timer.
 */
#include <sys/resource.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr Milliseconds Watched = 2 * ProjectService::CommitFrequency;
// The wake-ups that the timer accounts for: a span of 20 s with a pause of 1 s, for instance,
// would give 20.
constexpr int Ticks = Watched / ProjectService::PauseInWork;

struct TextPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Benchmark.TextPlugin";

  void Initialize(Info& kind) override {
    kind.SetExtension<Sdk::IItemExtension>();
    kind.AddIdentifier(ResourceStoreType::File, {"txt"});
  }
};

/// Of all threads.
long timesAsleep() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  // Counts the voluntary context switches, where a thread gave up the processor to wait. Each of
  // them means that it had been awake.
  return usage.ru_nvcsw;
}

void Idle(benchmark::State& state) {
  const Testing::ServedProject project;
  project.Register<TextPlugin>();
  project.Write("a.txt");
  project.Show("a.txt");
  project.App().OnProjectWorkspaceReady();
  WaitFor(Delay(ProjectService::TimeUntilSafe + 1s));

  // Atomic, as changes may be reported from other threads than this one.
  std::atomic<int> writes = 0;
  Disk::SetChangeHook([&](Disk::Change, const FilePath&) { ++writes; });
  const long before = timesAsleep();
  for (auto _ : state) WaitFor(Delay(Watched));
  state.counters["otherWakeUps"] = static_cast<double>(timesAsleep() - before - Ticks - 1);  // One ends this wait.
  state.counters["writes"] = writes.load();
  // The hook refers to a local variable and must be gone before the function returns.
  Disk::SetChangeHook({});
}
BENCHMARK(Idle)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

const Promise writes("an unchanged project after its safe mark", Counter("Idle", "writes", "writes"), AtMost(0));
const Promise wakeUps("an unchanged project, beside its timer", Counter("Idle", "otherWakeUps", "wake-ups"), AtMost(0));

}  // namespace
}  // namespace Ivra::Benchmarking
