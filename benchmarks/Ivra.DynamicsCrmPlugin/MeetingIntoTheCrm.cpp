#include <QProcess>
#include <QThread>
#include <future>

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

constexpr int Notes = 10, BytesEach = 20'000'000, Leads = 20, Attributes = 200;
constexpr double TwoFrames = 1000.0 / 30;

/// A CRM on a thread of its own. It takes all that comes, and always finds the same leads.
class Crm {
 public:
  Crm() {
    std::promise<QString> address;
    _thread.reset(QThread::create([&address] {
      HttpServer server;
      const QByteArray leads = describeLeads();
      server.RouteUpload("/XRMServices/2011/Organization.svc/web", [leads](const HttpRequest& request) -> HttpUpload {
        const QByteArray operation = request.Headers["soapaction"].split('/').back();
        const auto isForLeads = std::make_shared<bool>(false);
        return {.Receive = [isForLeads](const QByteArray& piece) { *isForLeads |= piece.contains(">lead<"); },
                .Answer = [=]() -> HttpResponse {
                  const QByteArray result =
                      operation == "Create" ? "<CreateResult>" + Id + "</CreateResult>"
                                            : "<RetrieveMultipleResult xmlns:a='" + Contracts +
                                                  "' xmlns:i='http://www.w3.org/2001/XMLSchema-instance'><a:Entities>" +
                                                  (*isForLeads ? leads : "") + "</a:Entities></RetrieveMultipleResult>";
                  return {.Body = "<r><" + operation + "Response xmlns='" + Contracts + "/Services'>" + result + "</" +
                                  operation + "Response></r>"};
                }};
      });
      address.set_value(server.Address("").toString());
      QEventLoop().exec();
    }));
    _thread->start();
    Address = address.get_future().get();
  }
  ~Crm() {
    _thread->quit();
    _thread->wait();
  }

  QString Address;

 private:
  static inline const QByteArray Id = "00112233-4455-6677-8899-aabbccddeeff";
  static inline const QByteArray Contracts = "http://schemas.microsoft.com/xrm/2011/Contracts";

  static QByteArray describeLeads() {
    QByteArray attributes;
    for (int i = 0; i < Attributes; ++i)
      attributes += "<a:KeyValuePairOfstringanyType><b:key>new_attribute" + QByteArray::number(i) +
                    "</b:key><b:value i:type='c:string'>A customer's detail</b:value></a:KeyValuePairOfstringanyType>";
    const QByteArray lead =
        "<a:Entity><a:Attributes xmlns:b='http://schemas.datacontract.org/2004/07/System.Collections.Generic'>" +
        attributes + "</a:Attributes><a:EntityState i:nil='true'/><a:Id>" + Id + "</a:Id></a:Entity>";
    return lead.repeated(Leads);
  }

  std::unique_ptr<QThread> _thread;
};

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

  Crm Server;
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

void runCurl(benchmark::State& state, const QString& command) {
  QProcess shell;
  QEventLoop loop;
  QObject::connect(&shell, &QProcess::finished, &loop, &QEventLoop::quit);
  shell.start("sh", {"-c", command});
  loop.exec();
  if (shell.exitCode() != 0) state.SkipWithError("curl failed.");
}

QString curlFor(const char* operation) {
  return QString(
             "curl -sf --noproxy '*' -o /dev/null -H 'SOAPAction: x/%1' %2/XRMServices/2011/Organization.svc/web "
             "--data-binary ")
      .arg(operation, meeting().Server.Address);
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
      runCurl(state, "base64 -w0 '" + file.ToString() + "' | " + curlFor("Create") + "@-");
}

void FindLeads(benchmark::State& state) {
  Meeting& at = meeting();
  for (auto _ : state)
    if (Benchmarking::WaitFor(at.Helper->SearchEntitiesAsync(at.Project->Get(), "Lead", "ada", {"firstname"})).size() !=
        Leads)
      state.SkipWithError("The leads were not found.");
}

void CurlLeads(benchmark::State& state) {
  for (auto _ : state) runCurl(state, curlFor("RetrieveMultiple") + "'>lead<'");
}

BENCHMARK(OpenWithoutCrm)->UseRealTime()->Repetitions(10)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenWithCrm)->UseRealTime()->Repetitions(10)->Unit(benchmark::kMillisecond);
BENCHMARK(SendNotes)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Base64AndCurl)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FindLeads)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CurlLeads)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise opening("opening a universe without CRM items, with the CRM's plug-in",
                      Ratio("OpenWithCrm", "OpenWithoutCrm"), AtMost(1.05));
const Promise notes("ten notes of 20 MB, beside base64 and curl", Ratio("SendNotes", "Base64AndCurl"), AtMost(2));
const Promise memory("ten notes of 20 MB, memory", Counter("SendNotes", "memory", "MB"), AtMost(150));
const Promise hold("ten notes of 20 MB, longest hold", Counter("SendNotes", "hold", "ms"), AtMost(50));
const Promise search("20 leads of 200 attributes, beyond twice curl's time",
                     {[] { return (Microseconds("FindLeads").Value() - 2 * Microseconds("CurlLeads").Value()) / 1000; },
                      "ms"},
                     AtMost(TwoFrames));

}  // namespace
}  // namespace Ivra::DynamicsCrmPlugin
