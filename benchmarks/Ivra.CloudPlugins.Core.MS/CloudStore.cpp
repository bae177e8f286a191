/*
 * Checks that the cost of opening a store, listing one folder and applying ten changes hardly
 * depends on how much the store holds. Each benchmark fills a store in a temporary folder, once
 * with 1,000 files and once with 100,000, and then works on it through a newly opened handle. The
 * promises let the large store take at most twice as long as the small one.
 */
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStore.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int ItemsInFolder = 100;

// The id serves as the name too. An empty parent marks the root.
CloudItemDelta item(const QString& id, const QString& parent, CloudStoreItemType type) {
  return {{.Id = id,
           .Name = id,
           .LastModifiedDateTime = QDateTime::currentDateTimeUtc(),
           .Type = type,
           .ParentId = parent}};
}

/// A store of that many items, in folders of a hundred.
class FilledStore {
 public:
  explicit FilledStore(int64_t count) {
    std::vector<CloudItemDelta> items{item("root", {}, CloudStoreItemType::Folder)};
    for (int64_t i = 0; i < count; ++i) {
      // File 250 belongs to folder2, which was added at i = 200. A folder thus comes before its
      // files in the list.
      const QString folder = "folder" + QString::number(i / ItemsInFolder);
      if (i % ItemsInFolder == 0) items.push_back(item(folder, "root", CloudStoreItemType::Folder));
      items.push_back(item("file" + QString::number(i), folder, CloudStoreItemType::File));
    }
    const auto store = Open();
    WaitFor(store->UpdateCloudContainerAsync({.Id = "drive", .RootItemId = "root"}));
    WaitFor(store->DeltaCloudItemsAsync(std::move(items)));
    // Closed, so that the benchmarks start from what is stored in the folder and open it
    // themselves.
    WaitFor(store->CloseAsync());
  }

  std::shared_ptr<CloudContainerStore> Open() const {
    return WaitFor(CloudContainerStore::OpenAsync(_home.Folder(), _home.Folder()));
  }

 private:
  Testing::TempFolder _home;
};

void OpenAndList(benchmark::State& state) {
  const FilledStore filled(state.range());
  for (auto _ : state) {
    const auto store = filled.Open();
    // 1,000 files fill folder0 to folder9 with a hundred each, so folder5 is full in both sizes. A
    // count much below 600 would break this check.
    if (WaitFor(store->GetCloudItemWithChildrenByIdAsync("folder5"))->Children->size() != ItemsInFolder)
      state.SkipWithError("The list is not whole.");
    WaitFor(store->CloseAsync());
  }
}

void ApplyTenChanges(benchmark::State& state) {
  const FilledStore filled(state.range());
  const auto store = filled.Open();
  int number = 0;
  for (auto _ : state) {
    std::vector<CloudItemDelta> changes;
    // The number goes on over the rounds, so each change adds a new file instead of repeating an
    // id. The folders 0 to 9 exist even in the smaller store.
    for (int i = 0; i < 10; ++i)
      changes.push_back(
          item("new" + QString::number(++number), "folder" + QString::number(i), CloudStoreItemType::File));
    WaitFor(store->DeltaCloudItemsAsync(std::move(changes)));
  }
  WaitFor(store->CloseAsync());
}

BENCHMARK(OpenAndList)->UseRealTime()->Arg(1000)->Arg(100'000);
BENCHMARK(ApplyTenChanges)->UseRealTime()->Arg(1000)->Arg(100'000);
const Promise open("opening a store and listing a folder, 100,000 items beside 1,000",
                   Ratio("OpenAndList/100000", "OpenAndList/1000"), AtMost(2));
const Promise change("applying 10 changes, 100,000 items beside 1,000",
                     Ratio("ApplyTenChanges/100000", "ApplyTenChanges/1000"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
