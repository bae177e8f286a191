/*
 * Compares sharing a project on the web with doing the same work by zip and curl, and checks the
 * memory, the longest hold of the home thread and the growth of the exported state. One Presenter,
 * built at first use, serves all benchmarks with a project, a large file and the Sink, a local
 * server that receives the uploads of both sides. Share has to be registered first: its memory
 * figure comes from the peak of the whole process, which work done before it would raise.
 */
#include <sys/resource.h>
#include <QProcess>
#include <QRandomGenerator>
#include <QThread>
#include <future>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.WebVisualizerPlugin/Package/ExportState.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerExportTarget.h"
#include "Support/FakeNetwork.h"
#include "Support/FakeUI.h"
#include "Support/HomeThreadWatch.h"
#include "Support/HttpServer.h"
#include "Support/Project/FakeExport.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

using namespace Benchmarking;
using namespace Testing;

/// As much as 40 photos of 1 MB and a film of 150 MB.
constexpr int Items = 41, BytesEach = 190'000'000 / Items;

/// Takes every package, on a thread of its own, and keeps none.
class Sink {
 public:
  Sink() {
    // Captured by reference, which works because the constructor waits below until the thread has
    // set it.
    std::promise<QString> address;
    _thread.reset(QThread::create([&address] {
      HttpServer server;
      const QUrl store = server.RouteUpload("/store", [](const HttpRequest&) {
        // The bytes are dropped as they arrive, so the receiving side adds no package to the
        // memory measured.
        return HttpUpload{.Receive = [](const QByteArray&) {}, .Answer = [] { return HttpResponse{.Status = 201}; }};
      });
      // Sends the upload on to the store above; ZipAndCurl reaches the same store directly.
      server.Route("/api/GetProjectUploadStore",
                   {.Body = PrintJson(JsonObject{{"SasUri", store.toString()}, {"KeepsakeId", "1"}})});
      server.Route("/api/GetProjectLink",
                   {.Body = PrintJson(JsonObject{{"State", 4}, {"PublicUrl", store.toString()}})});
      address.set_value(server.Address("/").toString());
      // Keeps the server, a local of this function, alive and answering until the destructor calls
      // quit.
      QEventLoop().exec();
    }));
    _thread->start();
    Address = address.get_future().get();
  }
  // A QThread must not be deleted while it runs, so the loop is ended and awaited first.
  ~Sink() {
    _thread->quit();
    _thread->wait();
  }

  QString Address;

 private:
  std::unique_ptr<QThread> _thread;
};

struct Presenter {
  // The order counts. Service is a member declared first, so its address is known when the
  // settings are written, and the project is created only after settings, UI and network are in
  // place. That is why it is optional.
  Presenter() {
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    const JsonObject settings{{"kova", JsonObject{{"webShare", JsonObject{{"serviceAddress", Service.Address}}}}},
                              {"webVisualizer", JsonObject{{"ResultMode", "Link"}}}};
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", PrintJson(settings));
    FakeUI::Install();
    Ioc::Instance().RegisterInstance<Platform::INetworkStatus>(std::make_shared<FakeNetwork>());
    Project.emplace();
    Project->Register<BasePlugin::ImagePlugin>();
    Project->Write("a.jpg", EncodeJpeg(QImage(10, 10, QImage::Format_RGB32)));
    File.resize(BytesEach);
    // Random bytes hardly compress, so the package keeps about its full size: 41 files of
    // 4,634,146 bytes are 190 MB.
    for (char& byte : File) byte = static_cast<char>(QRandomGenerator::global()->generate());
  }

  // All instances come from the one small photo, and the large file is handed to the helper for
  // export.
  std::shared_ptr<FakeExport> Export(int count) {
    ExportArgs args;
    for (int i = 0; i < count; ++i)
      args.ItemInstances.push_back(Project->Get()->CreateItemInstance(Project->Find("a.jpg")));
    const auto share = std::make_shared<FakeExport>(args, Project->Get());
    share->Helper->File = File;
    return share;
  }

  Sink Service;
  std::optional<ServedProject> Project;
  QByteArray File;
};

Presenter& presenter() {
  static Presenter& presenter = *new Presenter;  // The services end before it could.
  return presenter;
}

double peakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  // Linux gives the peak in kilobytes: 512,000 become 500. It never falls while the process lives.
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

void Share(benchmark::State& state) {
  const auto share = presenter().Export(Items);
  // Static, so the three repetitions share one start. A later one would begin at the peak that the
  // first had reached and report almost nothing. It is read after Export, which leaves the
  // presenter's own data out.
  static const double before = peakMegabytes();
  const HomeThreadWatch watch;
  Task<> sharing = CompletedTask();
  for (auto _ : state) {
    sharing = WebVisualizerExportTarget().ShowExportUIAsync(share);
    QEventLoop loop;
    // The task goes on while the page with the link is open, so that page marks success, and a
    // task that has ended before it marks a failure.
    while (!sharing.IsDone() && (share->Pages.empty() || share->Pages.back().Name() != "KeepsakeLinkPage"))
      loop.processEvents(QEventLoop::WaitForMoreEvents);
    if (sharing.IsDone()) state.SkipWithError("The share failed.");
  }
  state.counters["hold"] = watch.LongestHoldInMs();
  state.counters["memory"] = peakMegabytes() - before;
  // Closes the open page after the figures are taken, so that the task can end before share goes.
  share->UserCancel();
  WaitFor(sharing);
}

/// The same pictures and files, with other programs.
void ZipAndCurl(benchmark::State& state) {
  const auto share = presenter().Export(Items);
  for (auto _ : state) {
    const TempFolder folder;
    folder.MakeFolder("all");
    for (const auto& instance : share->Info()->ItemInstances) {
      // Rendering and encoding are part of the time here, as this side has to supply the pictures
      // too.
      const QImage picture = WaitFor(share->Helper->RenderPageAsync(instance));
      Disk::WriteSafely(folder / ("all/" + instance->Id() + ".jpg"), EncodeJpeg(picture));
      WaitFor(share->Helper->ExportInstanceToFileAsync(instance, folder.File("all/" + instance->Id()), {}));
    }
    const QString zip = (folder / "all.zip").ToString();
    // An exit code other than 0 counts as true, so curl is not started after a failed zip. With -f
    // it also fails on an HTTP error, and --noproxy leads it straight to the Sink.
    if (QProcess::execute("zip", {"-1", "-q", "-r", zip, (folder / "all").ToString()}) ||
        QProcess::execute("curl", {"-sf", "--noproxy", "*", "-T", zip, presenter().Service.Address + "store"}))
      state.SkipWithError("zip or curl failed.");
  }
}

void StateOf(benchmark::State& state) {
  const auto share = presenter().Export(static_cast<int>(state.range()));
  for (auto _ : state) {
    const auto records = WaitFor(CreateExportProjectStateDataAsync(share, {}, {}));
    // The text is printed as part of the time, and DoNotOptimize keeps the unused result from
    // being dropped.
    benchmark::DoNotOptimize(PrintJson(ToJson(records, {.Omit = JsonOmit::Defaults}), JsonFormat::Indented));
  }
}

// Real time, because much of the work happens on other threads or in other programs. The promises
// take the median of the three repetitions.
BENCHMARK(Share)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(3);
BENCHMARK(ZipAndCurl)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(3);
BENCHMARK(StateOf)->UseRealTime()->Unit(benchmark::kMillisecond)->Arg(200)->Arg(2000);
const Promise time("sharing 190 MB on the web, beside saving, zip -1 and curl -T", Ratio("Share", "ZipAndCurl"),
                   AtMost(1.5));
const Promise memory("sharing 190 MB on the web, extra memory", Counter("Share", "memory", "MB"), AtMost(100));
const Promise hold("sharing 190 MB on the web, longest hold", Counter("Share", "hold", "ms"), AtMost(50));
// Ten times the instances may take twelve times as long, which leaves room for linear growth;
// quadratic growth would come to about 100.
const Promise growth("the state of 2,000 instances, beside that of 200", Ratio("StateOf/2000", "StateOf/200"),
                     AtMost(12));

}  // namespace
}  // namespace Ivra::WebVisualizerPlugin
