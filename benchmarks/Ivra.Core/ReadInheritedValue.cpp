#include <deque>

#include "Ivra.Core/Metadata/ItemMetadataContainer.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Support/Promise.h"

// Qt's containers call malloc directly, and operator new ends there too.
static thread_local size_t allocations = 0;
extern "C" void* __libc_malloc(size_t size);
extern "C" void* malloc(size_t size) {
  ++allocations;
  return __libc_malloc(size);
}

namespace Ivra::Benchmarking {
namespace {

struct Level final : Core::IMetadataOwner {
  const QString& Id() const override { return Path; }
  QString Name() const override { return Path; }
  const Core::ItemMetadataContainer* ParentMetadata() const override { return Above; }

  QString Path;
  const Core::ItemMetadataContainer* Above = nullptr;
  Core::ItemMetadataContainer Data{*this};
};

/// An item below six folders. Each of their patterns holds the key, so each has to be tried; only the root answers.
std::deque<Level> Tree() {
  std::deque<Level> levels(7);
  for (size_t depth = 1; depth < levels.size(); ++depth) {
    Level& folder = levels[depth - 1];
    levels[depth].Path = (depth == 1 ? QString() : folder.Path + '/') + Format("chapter {0}", depth);
    levels[depth].Above = &folder.Data;
    for (int i = 0; i < 10; ++i) {
      const char* forms[] = {"/products {0}/<name>", "/**.pdf{0}", "/chapter 1/*/films {0}/*"};
      folder.Data.SetValue(Format(forms[i % 3], i) + ":video.volume", 1);
    }
  }
  levels.front().Data.SetValue("*.video.volume", 2);
  return levels;
}

void Inherited(benchmark::State& state) {
  const auto levels = Tree();
  for (auto _ : state)
    if (levels.back().Data.GetValue<int>("video.volume") != 2) state.SkipWithError("wrong value");
}
BENCHMARK(Inherited)->Repetitions(5);

void Missing(benchmark::State& state) {
  const auto levels = Tree();
  size_t inReads = 0;
  for (auto _ : state) {
    const size_t before = allocations;
    benchmark::DoNotOptimize(levels.back().Data.GetValue<QString>("video.title"));
    inReads += allocations - before;
  }
  state.counters["allocations"] = static_cast<double>(inReads);
}
BENCHMARK(Missing);

const Promise time("reading a value through six ancestors of ten patterns", Microseconds("Inherited"), AtMost(3));
const Promise memory("a read that finds nothing", Counter("Missing", "allocations", "allocations"), AtMost(0));

}  // namespace
}  // namespace Ivra::Benchmarking
