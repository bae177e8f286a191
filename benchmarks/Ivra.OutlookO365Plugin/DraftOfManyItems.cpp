/*
 * Times building a mail from 20 shared items and storing it as a draft, against exporting the same
 * items to files and posting the finished request with curl. A shared fixture sets up a tenant, a
 * mailbox, a project and a connected mail service, and a local server answers the post in both
 * cases. The first benchmark also records the longest time for which the home thread was held. The
 * fixture's steps depend on their order, both when it is built and when it is taken down, because
 * its parts meet in one global container.
 */
#include <QProcess>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.OutlookO365Plugin/Mail/MailBuilder.h"
#include "Ivra.OutlookO365Plugin/Mail/MailService.h"
#include "Support/Cloud/Mailbox.h"
#include "Support/FakeUI.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Project/FakeExport.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::OutlookO365Plugin {
namespace {

using namespace Benchmarking;
using namespace Testing;

// 20 * 125,000 bytes are the 2.5 MB in the promises below.
constexpr int Items = 20, BytesEach = 125'000;

/// A user who is signed in, and shares 20 items of 2.5 MB. The service only counts what it gets.
struct Office {
  Office() {
    Org.WriteSettings(Mail.Settings());
    Org.Install();
    FakeUI::Install()->Answers = {DialogResult::Primary};
    // The project is optional so that it can be built here, after the tenant has been installed,
    // rather than with the other members.
    Project.emplace();
    // Gives the same 201 and the same id to each request, whatever its body, so the server's own
    // work hardly counts.
    Org.Cloud.Serve("/me/mailFolders/Drafts/messages", [](const HttpRequest&) -> HttpResponse {
      return {.Status = 201, .Body = R"({"id": "1", "parentFolderId": "drafts"})"};
    });
    Project->Register<BasePlugin::ImagePlugin>();
    ExportArgs args;
    const QByteArray picture = EncodeJpeg(QImage(10, 10, QImage::Format_RGB32));
    for (int i = 0; i < Items; ++i) Project->Write(QString("%1.jpg").arg(i), picture);  // Before it is opened.
    for (int i = 0; i < Items; ++i) args.ItemInstances.push_back(Project->Show(QString("%1.jpg").arg(i))->Instance());
    Share = std::make_shared<FakeExport>(args, Project->Get());
    // The size of an exported item comes from here and not from the picture above, which is just
    // 10 by 10 pixels.
    Share->Helper->File = QByteArray(BytesEach, 'x');
    Service = std::make_shared<MailService>(Resolve<IMicrosoftAccountsService>(), Resolve<Platform::INetworkStatus>());
    Benchmarking::WaitFor(Service->EnsureConnectedAsync());
  }
  Office(const Office&) = delete;
  ~Office() {
    // Goes backwards through what the constructor built: the service, then the share that refers
    // to the project, then the project. The container is emptied last, so that those three can
    // still find their services while they go.
    Service.reset();
    Share.reset();
    Project.reset();
    Ioc::Instance().Clear();  // For the next.
  }

  // Has to be declared before Mail, which is built from it.
  Tenant Org;
  Mailbox Mail{Org};
  std::optional<ServedProject> Project;
  std::shared_ptr<FakeExport> Share;
  std::shared_ptr<MailService> Service;
};

void StoreDraft(benchmark::State& state) {
  Office at;
  // Begins after the fixture is complete, so that its setup doesn't count as a hold.
  const HomeThreadWatch watch;
  for (auto _ : state)
    Benchmarking::WaitFor(at.Service->SendDraftAsync(Benchmarking::WaitFor(BuildMailAsync(at.Share))));
  state.counters["hold"] = watch.LongestHoldInMs();
}

/// The same files, and the same request by another client.
void ExportAndCurl(benchmark::State& state) {
  Office at;
  const TempFolder folder;
  // The body is built once, ahead of the loop. Curl's side therefore pays for the exports and the
  // transfer, but not for putting the mail together.
  folder.Write("request.json", ToRequest(Benchmarking::WaitFor(BuildMailAsync(at.Share))));
  const QString address = at.Org.Cloud.Address() + "/me/mailFolders/Drafts/messages";
  for (auto _ : state) {
    for (const auto& instance : at.Share->Info()->ItemInstances)
      Benchmarking::WaitFor(at.Share->Helper->ExportInstanceToFileAsync(instance, FileAt(folder / instance->Id()), {}));
    QProcess curl;
    // Events of this thread go on while curl runs, which a blocking wait would prevent. The signal
    // is connected before the start, so that a quick end isn't missed.
    QEventLoop loop;
    QObject::connect(&curl, &QProcess::finished, &loop, &QEventLoop::quit);
    curl.start("curl",
               {"-sf", "--noproxy", "*", "-H", "Authorization: Bearer t", "-H", "Content-Type: application/json",
                "--data-binary", '@' + (folder / "request.json").ToString(), address});
    loop.exec();
    if (curl.exitCode() != 0) state.SkipWithError("curl failed.");
  }
}

BENCHMARK(StoreDraft)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ExportAndCurl)->UseRealTime()->Unit(benchmark::kMillisecond);
const Promise time("a draft of 20 items and 2.5 MB, beside exporting them and curl",
                   Ratio("StoreDraft", "ExportAndCurl"), AtMost(1.5));
const Promise hold("a draft of 20 items, longest hold", Counter("StoreDraft", "hold", "ms"), AtMost(50));

}  // namespace
}  // namespace Ivra::OutlookO365Plugin
