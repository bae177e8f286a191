#include "CrmThread.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchPlugin.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchViewModel.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/App/PresentedProject.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace Benchmarking;
using namespace Testing;

constexpr double Wait = 200, TwoFrames = 1000.0 / 30;  // In milliseconds.

/// Somebody who is signed in, at the open search box.
struct Counsellor {
  Counsellor() {
    Org.WriteSettings(Directory.Settings());
    Org.Install();
    App.emplace();
    App->Project.Register<CrmSearchPlugin>();
    if (!Ioc::Instance().IsRegistered<DynamicsCrmHelper>()) Ioc::Instance().Register<DynamicsCrmHelper>();
    const JsonObject crm{{"serverAddress", Server.Address}, {"organizationUri", Server.Address}};
    App->Project.Write("Customer.crmsearch/_meta.json", PrintJson(JsonObject{{"dynamicsCrm", crm}}));
    WaitFor(Resolve<IMicrosoftAccountsService>()->RequestAccessTokenAsync(
        {.Scope = "User.Read", .Resource = "http://127.0.0.1"}));
    App->Open();
    const UI::BoardItem& item = App->ShowAt("Customer.crmsearch", {{640, 350}, {900, 600}});
    Search = dynamic_cast<CrmSearchViewModel*>(item.Instance().ExtensionView().get());
    while (!Search->HasInstance()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    App->Tap(Search->SearchLabel());
    App->Type("a");
  }

  CrmThread Server;
  Tenant Org;
  CrmDirectory Directory{Org};
  std::optional<PresentedProject> App;
  CrmSearchViewModel* Search = nullptr;
};

Counsellor& counsellor() {
  static auto* const counsellor = new Counsellor;  // The services that it uses end before what is static.
  return *counsellor;
}

/// From a key until the rows are on the screen.
void TypeAndSee(benchmark::State& state) {
  Counsellor& at = counsellor();
  const auto* const results = at.Search->property("results").value<QObject*>();
  for (auto _ : state) {
    at.App->Type("a");
    do QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    while (results->property("count") != CrmThread::Leads);
    WaitFor(at.App->Shell().NextFrameAsync());
  }
}

void CurlLeads(benchmark::State& state) {
  for (auto _ : state) counsellor().Server.RunCurl(state, "RetrieveMultiple", ">lead<");
}

BENCHMARK(TypeAndSee)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(CurlLeads)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise search("20 suggestions after the last key, beyond 200 ms and twice curl's time",
                     {[] {
                        return Microseconds("TypeAndSee").Value() / 1000 - Wait -
                               2 * Microseconds("CurlLeads").Value() / 1000;
                      },
                      "ms"},
                     AtMost(TwoFrames));

}  // namespace
}  // namespace Ivra::DynamicsCrmPlugin
