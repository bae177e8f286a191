/*
 * Loads 10,000 small metadata files into containers and compares that with plainly reading and
 * parsing them one after another. Both benchmarks use the same files, which are written on the
 * first call and kept until the program ends. The promise allows 1.5 times the plain time.
 */
#include <QFile>
#include <nlohmann/json.hpp>

#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

const std::vector<FilePath>& Files() {
  static const Testing::TempFolder folder;
  static std::vector<FilePath> files;
  // The list is static, so this loop fills it once and later calls pass it by. Its growing size
  // numbers the files.
  while (files.size() < 10'000)
    files.push_back(folder.Write(QString("%1_meta.json").arg(files.size()), R"({"name": "City bike", "hidden": false,
      "subname": "Light, quick and quiet", "video": {"loop": true, "volume": 0.5}, "*": {"themeColor": "#336699"}})"));
  return files;
}

// Takes the path by value: a coroutine keeps its own copy across co_await, while a reference could
// outlive what it refers to.
Task<> load(FilePath file) {
  const auto metadata = std::make_shared<MetadataContainer>();
  metadata->SetJsonObject(co_await Core::ReadJsonObjectAsync(FileAt(file)));
}

void Ours(benchmark::State& state) {
  const auto& files = Files();
  for (auto _ : state) {
    std::vector<Task<>> loads;
    // All loads are collected before the wait, so they may overlap, unlike those in ReadAndParse.
    for (const FilePath& file : files) loads.push_back(load(file));
    WaitFor(WhenAll(std::move(loads)));
  }
}

void ReadAndParse(benchmark::State& state) {
  const auto& files = Files();
  for (auto _ : state) {
    for (const FilePath& path : files) {
      QFile file(path.ToString());
      file.open(QIODevice::ReadOnly);
      const QByteArray bytes = file.readAll();
      benchmark::DoNotOptimize(nlohmann::json::parse(bytes.begin(), bytes.end()));
    }
  }
}

BENCHMARK(Ours)->UseRealTime()->Repetitions(3);
BENCHMARK(ReadAndParse)->UseRealTime()->Repetitions(3);
const Promise promise("loading 10,000 metadata files", Ratio("Ours", "ReadAndParse"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
