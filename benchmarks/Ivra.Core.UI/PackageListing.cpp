/*
 * Times the listing and describing of 1,000 project packages beside the bare reading of the two
 * zip entries that hold a description. Shelf writes the same package a thousand times, with a
 * state that cannot be parsed, so a description that needed the state would fail. The promise
 * allows twice the time of the bare reading.
 */
#include <QRandomGenerator>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Support/Project/StoredProjects.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

/// 1,000 projects whose state is no JSON: whoever reads it fails.
struct Shelf : Testing::StoredProjects {
  Shelf() {
    std::vector<quint32> noise(5000);
    // A fixed seed gives the same thumbnail in every run. Its 5,000 numbers make 20,000 bytes, and
    // noise hardly compresses, so the entry keeps its size in the package.
    QRandomGenerator(1).generate(noise.begin(), noise.end());
    OpenNew();
    Current->SetThumbnail(QByteArray(reinterpret_cast<const char*>(noise.data()), std::ssize(noise) * 4));
    ZipWriter zip(SaveAs("Sample")->StorageFile()->Path());
    zip.CreateEntryFromBytes("no JSON", "state.json", CompressionLevel::Optimal);
    const QByteArray bytes = zip.ToBytes();
    // The sample goes once its bytes are taken, so that it does not add to the thousand copies
    // that Describe expects.
    WaitFor(Current->LastSavedFileInfo()->DeleteAsync());
    for (int i = 0; i < 1000; ++i)
      Packages.push_back(Files.Write(QString("source/Sales/_projects/%1/%1.kova").arg(i), bytes));
  }

  std::vector<FilePath> Packages;
};

void Describe(benchmark::State& state) {
  const Shelf shelf;
  for (auto _ : state) {
    std::vector<Task<ProjectInfo>> reading;
    // Collects all the tasks before waiting for any, so the descriptions may overlap.
    for (const auto& file : shelf.List()) reading.push_back(file->GetProjectAsync());
    const std::vector<ProjectInfo> projects = WaitFor(WhenAll(std::move(reading)));
    if (projects.size() != 1000 || !projects.back().Thumbnail) state.SkipWithError("Descriptions are missing.");
  }
}

void ReadEntries(benchmark::State& state) {
  const Shelf shelf;
  for (auto _ : state) {
    for (const FilePath& package : shelf.Packages) {
      const ZipUnpacker zip(package);
      // Both entries must exist in the package, as the result of Find is used unchecked.
      for (const char* name : {"meta.json", "_thumb"}) benchmark::DoNotOptimize(zip.Read(*zip.Find(name)));
    }
  }
}

BENCHMARK(Describe)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(ReadEntries)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);

const Promise speed("listing and describing 1,000 projects", Ratio("Describe", "ReadEntries"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
