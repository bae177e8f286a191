/*
 * Times saving and opening a project of 1,000 instances with ink, beside the plain zip and JSON
 * work on the same data. Board builds the project and saves it once, and Entry() hands the raw
 * content of that package to the two plain benchmarks. Save also tracks how long the home thread
 * is held. The promises limit both ratios and the hold.
 */
#include <QRandomGenerator>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Project/StoredProjects.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

// A walk of 40 points from a random start, with steps of up to 4 in each direction. The third
// value of the later points stays between 0.3 and 0.7, as 4 / 20 is added or taken at most.
Ink::InkStroke scribble(QRandomGenerator& random) {
  std::vector<Ink::InkPoint> points{
      {static_cast<float>(random.bounded(1000)), static_cast<float>(random.bounded(1000))}};
  const auto step = [&] { return static_cast<float>(random.bounded(8.0) - 4); };
  while (points.size() < 40) points.push_back({points.back().X + step(), points.back().Y + step(), 0.5f + step() / 20});
  return {points, {}};
}

/// 1,000 instances, each with a few written words, saved once.
struct Board : Testing::StoredProjects {
  Board() {
    OpenNew();
    // The fixed seed gives every benchmark the same board, so their times can be compared.
    QRandomGenerator random(1);
    for (int i = 0; i < 1000; ++i) {
      const QString position = QString("%1x%2:480x270:0.25:0").arg(random.bounded(1.0)).arg(random.bounded(1.0));
      const auto shown = Show(i % 2 ? "a.doc" : "b.doc", {{"board.position", position}, {"board.zindex", i}});
      // Ten strokes on each instance make 10,000 strokes with 400,000 points in all.
      for (int stroke = 0; stroke < 10; ++stroke) WaitFor(shown->Annotation()->AppendAsync(scribble(random)));
    }
    File = SaveAs("Large");
  }

  // Opens the package and unpacks the entry on each call. Unzip counts on this: its rounds include
  // the reading, not just the parsing.
  QByteArray Entry(const char* name) const {
    const ZipUnpacker zip(File->StorageFile()->Path());
    return zip.Read(*zip.Find(name));
  }

  std::shared_ptr<IProjectFileInfo> File;
};

void Save(benchmark::State& state) {
  Board board;
  QRandomGenerator random(2);
  std::vector<double> holds;  // The longest of each save.
  for (auto _ : state) {
    // One new stroke gives each save a change to write. It comes before the watch, so it does not
    // count as a hold.
    WaitFor(board.Current->Workspace()[0]->Annotation()->AppendAsync(scribble(random)));
    const HomeThreadWatch watch;
    board.Save();
    holds.push_back(watch.LongestHoldInMs());
  }
  // The median keeps one disturbed save from deciding the result, as the maximum would.
  state.counters["hold"] = Median(holds);
}

void Zip(benchmark::State& state) {
  const Board board;
  ZipWriter zip;
  // Both entries are read ahead of the loop, so that Zip is not charged for unpacking them.
  zip.CreateEntryFromBytes(board.Entry("meta.json"), "meta.json", CompressionLevel::Fastest);
  zip.CreateEntryFromBytes(board.Entry("state.json"), "state.json", CompressionLevel::Optimal);
  for (auto _ : state) zip.Save(board.Files / "Plain.zip");
}

void Open(benchmark::State& state) {
  Board board;
  for (auto _ : state) {
    state.PauseTiming();
    // The project from the constructor or the previous round must be closed first, and that is not
    // part of opening.
    board.Close();
    state.ResumeTiming();
    board.Open(board.File);
    if (board.Current->Workspace().Count() != 1000) state.SkipWithError("Instances are missing.");
  }
}

void Unzip(benchmark::State& state) {
  const Board board;
  // Parses the state alone and builds no project from it, which makes it the lower bound that Open
  // is compared with.
  for (auto _ : state) benchmark::DoNotOptimize(ParseJson(board.Entry("state.json")));
}

BENCHMARK(Save)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(Zip)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(Open)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(Unzip)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);

const Promise saving("saving 1,000 instances with ink", Ratio("Save", "Zip"), AtMost(1.5));
const Promise hold("home thread held while saving them", Counter("Save", "hold", "ms"), AtMost(8));
const Promise opening("opening 1,000 instances with ink", Ratio("Open", "Unzip"), AtMost(3));

}  // namespace
}  // namespace Ivra::Benchmarking
