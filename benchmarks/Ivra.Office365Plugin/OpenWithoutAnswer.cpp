/*
 * Times how long a universe source takes to get ready, once from plain files and once through a
 * OneDrive provider whose server never replies. Both benchmarks read the same folder tree, which
 * is written on first use. For the cloud, a first user opens the folder from a working test server
 * before the clock starts, and a second user then opens it in the timed loop at an address where
 * nothing answers. The promise at the end sets a limit on the ratio of the two times.
 */
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"
#include "Support/DriveThread.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

// 100 folders of 20 files make the 2,000 that the promise below names. One of the 20 is
// _meta.json, so the loop over the sheets starts at 1 and writes 19.
constexpr int Folders = 100, FilesInEach = 20;

/// A universe with a side file in each folder.
const Testing::TempFolder& files() {
  static const Testing::TempFolder folder;
  // The static's initialiser runs on the first call alone, so repetitions and the second benchmark
  // get the same files without writing them again.
  static const bool isFilled = [] {
    for (int i = 0; i < Folders; ++i) {
      const QString chapter = QString("Show/%1 Chapter/").arg(i);
      folder.Write(chapter + "_meta.json", R"({"name": "Spring", "themeColor": "#0A64D8"})");
      for (int n = 1; n < FilesInEach; ++n) folder.Write(chapter + QString("%1 - Sheet.txt").arg(n), "x");
    }
    return true;
  }();
  Q_UNUSED(isFilled)
  return folder;
}

void open(std::shared_ptr<IIvraFolder> folder) {
  const auto source = std::make_shared<Core::ItemUniverseSource>("Show", std::move(folder));
  WaitFor(source->EnsureInitializedAsync());
}

void OnTheDisk(benchmark::State& state) {
  const Testing::ServedProject services;
  for (auto _ : state) open(files().Folder("Show"));
}

void InTheCloud(benchmark::State& state) {
  using Office365Plugin::OneDriveForBusinessProvider;
  const Testing::ServedProject services;
  const auto showOf = [](const Testing::DriveUser& user) {
    const auto provider = std::make_shared<OneDriveForBusinessProvider>(user.Client, user.Local);
    const auto root = WaitFor(provider->GetSiteDriveRootFolderAsync("d1")).GetResultOrCacheOrThrow();
    return WaitFor(root->GetFolderAsync("Show"));
  };
  const DriveThread drive([](Testing::GraphServer& server) { server.AddTree(files().Path()); });
  open(showOf(Testing::DriveUser(drive.Address)));  // Fetches what opening needs.

  // Listens on a free local port, but no code takes up the connections, so a request can connect
  // and then gets no reply. It has to live as long as the loop that uses its port.
  QTcpServer silent;
  silent.listen(QHostAddress::LocalHost);
  const Testing::DriveUser user(QString("http://127.0.0.1:%1/v1.0").arg(silent.serverPort()));
  // The provider and the lookup of its root are made anew in each pass and count in the time.
  for (auto _ : state) open(showOf(user));
}

BENCHMARK(OnTheDisk)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(InTheCloud)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
const Promise speed("opening a fetched universe of 2,000 files while its cloud is silent, beside the disk",
                    Ratio("InTheCloud", "OnTheDisk"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
