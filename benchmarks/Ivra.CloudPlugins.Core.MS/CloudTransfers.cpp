/*
 * Measures transfers of large files through the provider: 1 GB down into the cache beside curl,
 * and 200 MB up beside rclone. The sources come from files(), which drive() needs before it can
 * fill its server, and all benchmarks share both. Downloads and uploads also report how far they
 * raise the memory peak of the process, and the promises limit speed and memory.
 */
#include <sys/resource.h>

#include "Ivra.CloudPlugins.Core/Items/IvraCloudFile.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/DriveThread.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr qint64 Megabyte = 1 << 20;

/// Files of zeros, which need no room on the disk.
const Testing::TempFolder& files() {
  static const Testing::TempFolder folder;
  // A static initializer runs once, so the files are resized on the first call only, and the
  // folder above lives until the program ends.
  static const bool isFilled = [] {
    return QFile::resize(folder.Write("drive/film.bin").ToString(), 1024 * Megabyte) &&
           QFile::resize(folder.Write("upload.bin").ToString(), 200 * Megabyte);
  }();
  Q_ASSERT(isFilled);
  return folder;
}

const DriveThread& drive() {
  static const DriveThread thread([](Testing::GraphServer& server) { server.AddTree(files() / "drive"); });
  return thread;
}

// Linux gives ru_maxrss in kilobytes, hence the division by 1024. The peak never falls, so the
// difference of two calls shows only growth beyond all that the process used earlier.
double peakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

void Download(benchmark::State& state) {
  Testing::DriveUser user(drive().Address);
  const auto root = WaitFor(user.Provider->GetRootAsync());
  const double before = peakMegabytes();
  for (auto _ : state) {
    const auto file = std::dynamic_pointer_cast<IvraCloudFile>(WaitFor(root->GetFileAsync("film.bin")));
    WaitFor(file->EnsureLocallyCompleteAsync());
    state.PauseTiming();
    // Reads one byte at the last offset, 1 GB less one. A shorter file would give none, and the
    // check costs no second pass over the content.
    if (WaitFor(WaitFor(file->OpenStreamForReadAsync())->ReadAtAsync(1024 * Megabyte - 1, 1)).size() != 1)
      state.SkipWithError("The file is not whole.");
    // Takes the content out of the cache again, so that another round would have to download it.
    WaitFor(user.Provider->DeleteCacheContentFileAsync(file));
    state.ResumeTiming();
  }
  state.counters["memory"] = peakMegabytes() - before;
}

void Curl(benchmark::State& state) {
  const Testing::DriveUser user(drive().Address);
  const auto root = WaitFor(user.Provider->GetRootAsync());
  const auto file = std::dynamic_pointer_cast<IvraCloudFile>(WaitFor(root->GetFileAsync("film.bin")));
  const Testing::TempFolder folder;
  for (auto _ : state) {
    // Asking for the address belongs to the timed part, as the download on our side also begins
    // with finding the file.
    const QUrl address = WaitFor(file->GetAuthenticatedDownloadUriAsync());
    // Any exit code but zero counts as a failure. The proxy option makes curl go straight to the
    // server whatever the environment says.
    if (QProcess::execute("curl", {"-s", "--noproxy", "*", "-o", (folder / "film").ToString(), address.toEncoded()}))
      state.SkipWithError("curl failed.");
    Disk::Flush(folder / "film");  // Only a copy that survives a power cut comes into the cache.
  }
}

void Upload(benchmark::State& state) {
  const Testing::DriveUser user(drive().Address);
  const auto root = WaitFor(user.Provider->GetRootAsync());
  // Lists the root ahead of the loop, which keeps this request out of the upload's time.
  WaitFor(root->GetItemsAsync());
  const double before = peakMegabytes();
  for (auto _ : state)
    WaitFor(root->CreateFileCopyAsync("ours.bin", NameCollisionOption::ReplaceExisting, files().File("upload.bin")));
  state.counters["memory"] = peakMegabytes() - before;
}

void Rclone(benchmark::State& state) {
  // Without --ignore-times, rclone would find the file of the previous repetition unchanged and
  // skip the copy.
  for (auto _ : state)
    drive().RunRclone(state, {"copyto", "--ignore-times", (files() / "upload.bin").ToString(), "cloud:theirs.bin"});
}

BENCHMARK(Download)->UseRealTime()->Iterations(1)->Repetitions(3);
BENCHMARK(Curl)->UseRealTime()->Iterations(1)->Repetitions(3);
BENCHMARK(Upload)->UseRealTime()->Iterations(1)->Repetitions(3);
BENCHMARK(Rclone)->UseRealTime()->Iterations(1)->Repetitions(3);
// Speed is the inverse of time, so curl's time stands on top: 7 s for curl and 10 s for the
// download give 0.7, which just passes.
const Promise down("1 GB from a cloud into the cache, speed beside curl", Ratio("Curl", "Download"), AtLeast(0.7));
const Promise downMemory("1 GB from a cloud, extra memory", Counter("Download", "memory", "MB"), AtMost(32));
const Promise up("200 MB into a cloud, time beside rclone with the same slices", Ratio("Upload", "Rclone"), AtMost(1));
const Promise upMemory("200 MB into a cloud, extra memory", Counter("Upload", "memory", "MB"), AtMost(32));

}  // namespace
}  // namespace Ivra::Benchmarking
