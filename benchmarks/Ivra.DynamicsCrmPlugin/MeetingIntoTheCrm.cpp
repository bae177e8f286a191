#include "CrmThread.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormPlugin.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchPlugin.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/FakeUI.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Memory.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace Benchmarking;
using namespace Testing;

constexpr int Notes = 10, BytesEach = 20'000'000;

/// Somebody who is signed in, with a contact to export.
struct Meeting {
  Meeting() {
    Org.WriteSettings(Directory.Settings());
    Org.Install();
    FakeUI::Install();
    Project.emplace();
    Project->Register<BasePlugin::ImagePlugin>();
    Project->Write("_meta.json",
                   PrintJson(JsonObject{{"dynamicsCrm", JsonObject{{"serverAddress", Server.Address},
                                                                   {"organizationUri", Server.Address}}}}));
    for (int i = 0; i < 1000; ++i) Project->Write(QString("%1.jpg").arg(i), "x");
    Project->Open();
    for (int i = 0; i < Notes; ++i) Files.push_back(Folder.Write(QString("%1.bin").arg(i), QByteArray(BytesEach, 'x')));
    Helper =
        std::make_shared<DynamicsCrmHelper>(Resolve<IMicrosoftAccountsService>(), Resolve<Platform::INetworkStatus>());
  }

  CrmThread Server;
  Tenant Org;
  CrmDirectory Directory{Org};
  std::optional<ServedProject> Project;
  const TempFolder Folder;
  std::vector<FilePath> Files;
  std::shared_ptr<DynamicsCrmHelper> Helper;
};

Meeting& meeting() {
  static auto* const meeting = new Meeting;  // The services that it uses end before what is static.
  return *meeting;
}

void OpenWithoutCrm(benchmark::State& state) {
  Meeting& at = meeting();
  for (auto _ : state) at.Project->Open();
}

void OpenWithCrm(benchmark::State& state) {
  meeting().Project->Register<CrmSearchPlugin>();
  meeting().Project->Register<CrmContactFormPlugin>();
  for (auto _ : state) meeting().Project->Open();
}

void SendNotes(benchmark::State& state) {
  Meeting& at = meeting();
  at.Project->Get()->Data().SetValue(Core::ProjectDataKeys::FirstName, "Ada");
  at.Project->Get()->Data().SetValue(Core::ProjectDataKeys::LastName, "Byron");
  const HomeThreadWatch watch;
  const double before = ResidentMegabytes();
  double most = before;
  QTimer sampling;
  sampling.callOnTimeout([&] { most = std::max(most, ResidentMegabytes()); });
  sampling.start(5);
  for (auto _ : state) {
    const ContactUpdateResult result =
        Benchmarking::WaitFor(at.Helper->UpdateContactAsync(at.Project->Get(), at.Files, {}, {}));
    if (result.Result != DynamicsCrmServiceResultsType::OperationSucceeded)
      state.SkipWithError(result.Details.toStdString().c_str());
  }
  state.counters["hold"] = watch.LongestHoldInMs();
  state.counters["memory"] = most - before;
}

void Base64AndCurl(benchmark::State& state) {
  for (auto _ : state)
    for (const FilePath& file : meeting().Files)
      meeting().Server.RunCurl(state, "Create", "@-", "base64 -w0 '" + file.ToString() + "'");
}

BENCHMARK(OpenWithoutCrm)->UseRealTime()->Repetitions(10)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenWithCrm)->UseRealTime()->Repetitions(10)->Unit(benchmark::kMillisecond);
BENCHMARK(SendNotes)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Base64AndCurl)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise opening("opening a universe without CRM items, with the CRM's plug-in",
                      Ratio("OpenWithCrm", "OpenWithoutCrm"), AtMost(1.05));
const Promise notes("ten notes of 20 MB, beside base64 and curl", Ratio("SendNotes", "Base64AndCurl"), AtMost(2));
const Promise memory("ten notes of 20 MB, memory", Counter("SendNotes", "memory", "MB"), AtMost(150));
const Promise hold("ten notes of 20 MB, longest hold", Counter("SendNotes", "hold", "ms"), AtMost(50));

}  // namespace
}  // namespace Ivra::DynamicsCrmPlugin
