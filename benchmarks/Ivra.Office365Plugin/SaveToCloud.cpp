/*
 * Times saving a project with about 5 MB of data into a universe on a cloud drive, against saving
 * it locally and uploading a file of that size with rclone. A small plugin presents the test drive
 * as a cloud source, so the save takes the route of the application's own services. Both
 * benchmarks prepare the project through the same helper, which does the first, large save before
 * the clock starts and returns a function that changes one value and saves again. They also share
 * one drive thread, started on first use.
 */
#include <QRandomGenerator>

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Office365Plugin/Drives/OneDriveForBusinessProvider.h"
#include "Support/DriveThread.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int PackageSize = 5'000'000;

const DriveThread& drive() {
  static const DriveThread thread([](Testing::GraphServer& server) {
    server.AddFile("a.txt", "x", server.AddFolder("Show", server.AddFolder("Kovalis")));
  });
  return thread;
}

/// The drive as a source, without anybody who signs in.
struct DrivePlugin final : Sdk::ICloudStoragePlugin {
  // The drive id "d1" appears twice in this type: LoadSourcesAsync() registers it as the source's
  // id, and GetRootFolderAsync() opens the drive by it. The two have to agree.
  static constexpr auto Id = "Benchmark.Drive";

  Task<> LoadSourcesAsync() override {
    Resolve<Sdk::IUniverseCloudSourceRegistar>()->RegisterCloudSource(*this, {.RelativeId = "d1", .Name = "Drive"});
    return CompletedTask();
  }
  Task<> AddSourceAsync(QString, Sdk::UniverseSourceActivationAttributes) override { return CompletedTask(); }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource>,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    co_return (co_await _provider->GetSiteDriveRootFolderAsync("d1")).GetResultOrCacheOrThrow();
  }

 private:
  // Has to stay above _provider, whose initialiser reads its Client and Local: members are built
  // in the order of their declaration.
  Testing::DriveUser _user{drive().Address};
  std::shared_ptr<Office365Plugin::OneDriveForBusinessProvider> _provider =
      std::make_shared<Office365Plugin::OneDriveForBusinessProvider>(_user.Client, _user.Local);
};

/// What no packing makes smaller.
QString noise() {
  // Base64 turns 3 bytes into 4 characters, so 5,000,000 * 3 / 4 = 3,750,000 random bytes become
  // exactly 5,000,000 characters, with no padding.
  QByteArray bytes(PackageSize * 3 / 4, Qt::Uninitialized);
  // The fixed seed gives the same bytes in each run, which keeps the figures comparable.
  QRandomGenerator random(1);
  for (char& byte : bytes) byte = static_cast<char>(random.generate());
  return QString::fromLatin1(bytes.toBase64());
}

/// Each call saves a change.
std::function<void()> saving(const Testing::ServedProject& services, const std::shared_ptr<IUniverseInfo>& universe) {
  services.App().OpenNewProject(universe);
  WaitFor(services.App().PrepareProjectAsync());
  services->Data().SetValue("noise", noise());
  // The first save names its target and stores the noise. The timed saves below pass no options
  // and go on with the project as it stands.
  WaitFor(services.App().SaveCurrentProjectAsync(
      ProjectStore::Universe, ProjectSaveOptions{"Project", universe->Source(), ProjectStore::Universe}));
  // Holds the services by reference, so it must not outlive them. The counter lives in the
  // function itself: the first call stores 1, the next 2, so no save finds the project unchanged.
  return [&services, number = 0]() mutable {
    services->Data().SetValue("number", ++number);
    WaitFor(services.App().SaveCurrentProjectAsync(ProjectStore::Universe));
  };
}

void InTheCloud(benchmark::State& state) {
  const Testing::ServedProject services;
  services.Register<DrivePlugin>();
  const auto& provider = Resolve<UniverseService>()->GetSourceProviders().back().Provider;
  // Has to come before GetCloudSources(), since loading is what registers the source that at(0)
  // picks. Without it the list would lack that source.
  WaitFor(provider->LoadSourcesAsync());
  const auto source = Resolve<UniverseService>()->GetCloudSources(*provider).at(0);
  const auto save = saving(services, WaitFor(source->GetUniverseAsync("Show")));
  for (auto _ : state) save();
}

void HereAndByRclone(benchmark::State& state) {
  const Testing::TempFolder folder;
  // The same kind of noise at the same size, so that rclone sends as many bytes as the project
  // holds.
  const QString package = folder.Write("package", noise().toLatin1().left(PackageSize)).ToString();
  const Testing::ServedProject services;
  const auto save = saving(services, services.Universe());
  for (auto _ : state) {
    save();
    // From the second pass on, the cloud already has this very file. Without --ignore-times rclone
    // would see that size and time match and skip the upload.
    drive().RunRclone(state, {"copyto", "--ignore-times", package, "cloud:theirs.bin"});
  }
}

BENCHMARK(InTheCloud)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
BENCHMARK(HereAndByRclone)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
const Promise speed("saving 5 MB to a cloud, beside saving it here and rclone's upload",
                    Ratio("InTheCloud", "HereAndByRclone"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
