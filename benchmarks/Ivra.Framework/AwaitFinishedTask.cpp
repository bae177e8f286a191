#include "Ivra.Framework/Core/Async/Task.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

Task<> awaitOftenAsync(benchmark::State& state) {
  const Task<int> finished = TaskFromResult(1);
  for (auto _ : state) {
    const int value = co_await finished;
    benchmark::DoNotOptimize(value);
  }
}

void Await(benchmark::State& state) { awaitOftenAsync(state).Result(); }

struct Maker {
  virtual ~Maker() = default;
  virtual std::unique_ptr<int> Make() const { return std::make_unique<int>(1); }
};

void VirtualCallThatAllocates(benchmark::State& state) {
  Maker maker;
  Maker* unknown = &maker;
  for (auto _ : state) {
    benchmark::DoNotOptimize(unknown);
    benchmark::DoNotOptimize(unknown->Make());
  }
}

BENCHMARK(Await)->Repetitions(3);
BENCHMARK(VirtualCallThatAllocates)->Repetitions(3);
const Promise promise("awaiting a finished task", Ratio("Await", "VirtualCallThatAllocates"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
