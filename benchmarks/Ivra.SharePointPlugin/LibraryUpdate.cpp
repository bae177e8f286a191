/*
 * Times how long two SharePoint providers take to update their cache of a library, against rclone
 * copying the same library. One test server with a single site is started on first use and serves
 * all benchmarks, and its setup also fills in the global that tells them where the site is. The
 * templates run the same steps for the older and the newer provider: a first update begins with an
 * emptied cache, a next one with a cache that is already full. The promises compare the first
 * updates with rclone, and the next ones with the first.
 */
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.SharePointPlugin/V1/SharePointSourceProvider.h"
#include "Ivra.SharePointPlugin/V2/SharePointSourceProviderV2.h"
#include "Support/DriveThread.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using namespace SharePointPlugin;

// 20 * 50 gives the 1,000 files in the promise. At 4,000 bytes each they come to 4 MB.
constexpr int Folders = 20, FilesInEach = 50;

struct Site {
  QUrl Address;
  QString DriveId;
};

// Empty until drive() has run its setup, so drive() has to be called before this is read.
Site site;

const DriveThread& drive() {
  static const DriveThread thread([](Testing::GraphServer& server) {
    const Testing::GraphServer::Site& made = server.AddSite("Fair");
    site = {made.Address, made.Libraries[0].DriveId};
    for (int folder = 0; folder < Folders; ++folder) {
      const QString id = server.AddFolder(QString("Folder %1").arg(folder), made.Libraries[0].RootId);
      // The names 0.jpg to 49.jpg repeat in each folder. The folder's id tells them apart.
      for (int file = 0; file < FilesInEach; ++file)
        server.AddFile(QString("%1.jpg").arg(file), QByteArray(4000, 'x'), id);
    }
  });
  return thread;
}

template <class Provider>
std::shared_ptr<Provider> connect() {
  // Called for its effect: it fills in the site whose address is read just below.
  drive();
  return std::make_shared<Provider>(SharePointLibrary{
      .Id = SharePointSourceRelativeId::FromString("DefaultDocumentLibrary|" + site.Address.toString()),
      .Authentication = SharePointAuthenticationBase::FromString("BasicDigestCredentials:ada:pass")});
}

void update(benchmark::State& state, SharePointSourceProviderBase& provider) {
  // Any end but success is reported as an error, so that an update which gives up early can't pass
  // for a fast one.
  if (WaitFor(provider.UpdateSourceItemsCacheAsync({}, SourceCacheUpdateMode::FullUpdate)) !=
      BackgroundUpdateEndStatus::Success)
    state.SkipWithError("The update has failed.");
}

template <class Provider>
void First(benchmark::State& state) {
  const Testing::ServedProject services;
  const auto provider = connect<Provider>();
  for (auto _ : state) {
    state.PauseTiming();
    // Emptied while the clock stands, so that each pass is a first update although the provider
    // stays the same.
    WaitFor(provider->ClearCacheAsync());
    state.ResumeTiming();
    update(state, *provider);
  }
}

template <class Provider>
void Next(benchmark::State& state) {
  const Testing::ServedProject services;
  const auto provider = connect<Provider>();
  // Fills the cache outside the loop. The server's files don't change after that, so the timed
  // updates find nothing new.
  update(state, *provider);
  for (auto _ : state) update(state, *provider);
}

void Rclone(benchmark::State& state) {
  const Testing::ServedProject services;
  // Rclone gets as many parallel transfers as the application's own setting allows for small
  // downloads, which keeps the comparison even.
  const int atATime = Resolve<ISettings>()->Get(Settings::Sync::SmallDownloads::MaxParallelRequests);
  for (auto _ : state) {
    // A new folder for each pass, since rclone would skip files that are already there.
    const Testing::TempFolder folder;
    // drive() is evaluated before the arguments, so the site's DriveId is filled in even when this
    // benchmark runs alone.
    drive().RunRclone(state, {"copy", "--transfers", QString::number(atATime), "--onedrive-drive-id", site.DriveId,
                              "cloud:", folder.Path().ToString()});
  }
}

BENCHMARK(First<SharePointSourceProvider>)->Name("FirstV1")->UseRealTime()->Iterations(1)->Repetitions(5);
BENCHMARK(First<SharePointSourceProviderV2>)->Name("FirstV2")->UseRealTime()->Iterations(1)->Repetitions(5);
BENCHMARK(Next<SharePointSourceProvider>)->Name("NextV1")->UseRealTime()->Iterations(3)->Repetitions(3);
BENCHMARK(Next<SharePointSourceProviderV2>)->Name("NextV2")->UseRealTime()->Iterations(3)->Repetitions(3);
BENCHMARK(Rclone)->UseRealTime()->Iterations(1)->Repetitions(5);
// The names must match those given to the benchmarks above. AtMost(0.1) means that after a first
// update of 10 s, one without changes may take 1 s.
const Promise promises[] = {
    {"first update of a library of 1,000 files, beside rclone copy", Ratio("FirstV1", "Rclone"), AtMost(1.5)},
    {"the same by the newer interface", Ratio("FirstV2", "Rclone"), AtMost(1.5)},
    {"an update without changes, beside the first", Ratio("NextV1", "FirstV1"), AtMost(0.1)},
    {"the same by the newer interface", Ratio("NextV2", "FirstV2"), AtMost(0.1)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
