/*
 * Measures whether open but idle film streams slow down the listing of a folder. Both benchmarks
 * run list(), one with no film and one with eight, on a drive that is filled once and shared. The
 * promise allows the listing beside films 1.5 times the time of the listing alone.
 */
#include "Support/DriveThread.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int Films = 8;

const DriveThread& drive() {
  static const DriveThread thread([](Testing::GraphServer& server) {
    const QString folder = server.AddFolder("Fair");
    for (int i = 0; i < 100; ++i) server.AddFile(QString("%1.jpg").arg(i), "x", folder);
    for (int i = 0; i < Films; ++i) server.AddFile(QString("%1.mp4").arg(i), QByteArray(20 << 20, 'x'));
  });
  return thread;
}

void list(benchmark::State& state, int films) {
  const Testing::DriveUser user(drive().Address);
  const auto root = WaitFor(user.Provider->GetRootAsync());
  // Holds the streams until the function returns, so that they stay open through all timed rounds.
  std::vector<std::shared_ptr<ByteStream>> paused;
  for (int i = 0; i < films; ++i) {
    const auto file = std::dynamic_pointer_cast<IvraCloudFile>(WaitFor(root->GetFileAsync(QString("%1.mp4").arg(i))));
    // Reads at most 64 KB of a 20 MB film, so nearly all of it is still to come when the stream is
    // left.
    WaitFor(paused.emplace_back(WaitFor(file->OpenReadAsync(false)))->ReadAsync(1 << 16));
  }
  const auto folder = std::dynamic_pointer_cast<IvraCloudFolder>(WaitFor(root->GetFolderAsync("Fair")));
  for (auto _ : state) {
    // Forgets the known children before each listing, so that no round profits from the one
    // before.
    folder->InvalidateChildren();
    if (WaitFor(folder->GetItemsAsync()).size() != 100) state.SkipWithError("The list is not whole.");
  }
}

void Alone(benchmark::State& state) { list(state, 0); }
void BesideFilms(benchmark::State& state) { list(state, Films); }

BENCHMARK(Alone)->UseRealTime()->Repetitions(3);
BENCHMARK(BesideFilms)->UseRealTime()->Repetitions(3);
const Promise listing("listing a cloud's folder beside eight paused films", Ratio("BesideFilms", "Alone"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
