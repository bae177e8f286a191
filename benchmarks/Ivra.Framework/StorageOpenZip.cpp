/*
 * Opens a zip of 70,000 entries as a tree and compares the time with that of `unzip -l`. Both read
 * one archive, written on first use. Holds of the home thread are recorded as well.
 */
#include <QProcess>
#include <QTemporaryDir>

#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Zip/IvraZipArchiveFile.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

const FilePath& crowdedZip() {
  static const QTemporaryDir folder;
  static const FilePath zip = [] {
    ZipWriter writer;
    // Dividing by 700 gives 100 folders of 700 files: entry 1400 becomes "content/Level 2/Tile
    // 1400.jpg". The total is above 65,535, the most that the 16-bit entry count of a plain zip
    // can tell.
    for (int i = 0; i < 70'000; ++i)
      writer.CreateEntryFromBytes(QByteArray(1000, 'x'), QString("content/Level %1/Tile %2.jpg").arg(i / 700).arg(i),
                                  CompressionLevel::NoCompression);
    const FilePath path(folder.filePath("Tiles.zip"));
    writer.Save(path);
    return path;
  }();
  return zip;
}

/// Letting go of the tree counts too.
void Open(benchmark::State& state) {
  const auto zip = FileAt(crowdedZip());
  double longestHold = 0;
  for (auto _ : state) {
    const HomeThreadWatch watch;
    // The result is a temporary that dies at the end of this condition, so its release falls
    // before the watch is read.
    if (!WaitFor(IvraZipArchiveFile::OpenAsync(zip)).Root) state.SkipWithError("The zip is empty.");
    longestHold = std::max(longestHold, watch.LongestHoldInMs());
  }
  state.counters["hold"] = longestHold;
}

void Unzip(benchmark::State& state) {
  QProcess unzip;
  unzip.setStandardOutputFile(QProcess::nullDevice());
  unzip.setProgram("unzip");
  // `-l` lists the entries without unpacking them.
  unzip.setArguments({"-l", crowdedZip().ToString()});
  for (auto _ : state) {
    unzip.start();
    if (!unzip.waitForFinished() || unzip.exitCode() != 0) state.SkipWithError("unzip failed.");
  }
}

BENCHMARK(Open)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
BENCHMARK(Unzip)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(3);
const Promise speed("opening a zip of 70,000 entries", Ratio("Open", "Unzip"), AtMost(1.5));
const Promise hold("home thread held while opening that zip", Counter("Open", "hold", "ms"), AtMost(8));

}  // namespace
}  // namespace Ivra::Benchmarking
