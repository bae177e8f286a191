#pragma once
#include <benchmark/benchmark.h>
#include <QEventLoop>
#include <QProcess>
#include <QThread>
#include <future>

#include "Support/HttpServer.h"

namespace Ivra::Benchmarking {

/// A CRM on a thread of its own. It takes all that comes, and always finds the same leads.
class CrmThread {
 public:
  static constexpr int Leads = 20, Attributes = 200;

  CrmThread() {
    std::promise<QString> address;
    _thread.reset(QThread::create([&address] {
      Testing::HttpServer server;
      const QByteArray leads = describeLeads();
      server.RouteUpload("/XRMServices/2011/Organization.svc/web",
                         [leads](const Testing::HttpRequest& request) -> Testing::HttpUpload {
                           const auto isForLeads = std::make_shared<bool>(false);
                           const QByteArray operation = request.Headers["soapaction"].split('/').back();
                           return {.Receive = [=](const auto& piece) { *isForLeads |= piece.contains(">lead<"); },
                                   .Answer = [=] { return answer(operation, *isForLeads ? leads : QByteArray()); }};
                         });
      address.set_value(server.Address("").toString());
      QEventLoop().exec();
    }));
    _thread->start();
    Address = address.get_future().get();
  }
  ~CrmThread() {
    _thread->quit();
    _thread->wait();
  }

  /// Sends the same request by another client: `data` is a file, "@-" for what `input` prints, or a short text.
  void RunCurl(benchmark::State& state, const QString& operation, const QString& data,
               const QString& input = {}) const {
    const QString command = QString(
                                "%1 curl -sf --noproxy '*' -o /dev/null -H 'SOAPAction: x/%2' --data-binary '%3' "
                                "%4/XRMServices/2011/Organization.svc/web")
                                .arg(input.isEmpty() ? QString() : input + " |", operation, data, Address);
    QProcess shell;
    QEventLoop loop;
    QObject::connect(&shell, &QProcess::finished, &loop, &QEventLoop::quit);
    shell.start("sh", {"-c", command});
    loop.exec();
    if (shell.exitCode() != 0) state.SkipWithError("curl failed.");
  }

  QString Address;

 private:
  static inline const QByteArray Id = "00112233-4455-6677-8899-aabbccddeeff";
  static inline const QByteArray Contracts = "http://schemas.microsoft.com/xrm/2011/Contracts";

  static Testing::HttpResponse answer(const QByteArray& operation, const QByteArray& leads) {
    const QByteArray found = "<RetrieveMultipleResult xmlns:a='" + Contracts +
                             "' xmlns:i='http://www.w3.org/2001/XMLSchema-instance'><a:Entities>" + leads +
                             "</a:Entities></RetrieveMultipleResult>";
    return {.Body = "<r><" + operation + "Response xmlns='" + Contracts + "/Services'>" +
                    (operation == "Create" ? Id : found) + "</" + operation + "Response></r>"};
  }

  static QByteArray describeLeads() {
    const auto attribute = [](const QByteArray& name, const QByteArray& text) {
      return "<a:KeyValuePairOfstringanyType><b:key>" + name + "</b:key><b:value i:type='c:string'>" + text +
             "</b:value></a:KeyValuePairOfstringanyType>";
    };
    QByteArray attributes = attribute("fullname", "Ada Byron") + attribute("emailaddress1", "ada@example.org");
    for (int i = 2; i < Attributes; ++i)
      attributes += attribute("new_attribute" + QByteArray::number(i), "A customer's detail");
    const QByteArray lead =
        "<a:Entity><a:Attributes xmlns:b='http://schemas.datacontract.org/2004/07/System.Collections.Generic'>" +
        attributes + "</a:Attributes><a:EntityState i:nil='true'/><a:Id>" + Id + "</a:Id></a:Entity>";
    return lead.repeated(Leads);
  }

  std::unique_ptr<QThread> _thread;
};

}  // namespace Ivra::Benchmarking
