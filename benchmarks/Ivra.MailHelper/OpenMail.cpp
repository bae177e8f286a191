/*
 * Times the way from a request to send a mail until the mail program starts, once through the
 * helper process and once by calling `xdg-email` directly. A small script stands for the mail
 * program and leaves a file as its mark. Each iteration sends one mail and waits for that mark.
 */
#include <QFileSystemWatcher>
#include <QProcess>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.MapiPlugin/MapiExternalService.h"
#include "Ivra.Platform/MailComposer.h"
#include "Ivra.UI/Services/ExternalAppService.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::MapiPlugin {
namespace {

using namespace Benchmarking;

/// The desktop's mail program: it only says that it has started.
struct MailProgram {
  MailProgram() {
    // `$0` is the script's own path, so the mark is "mail.started" beside it.
    const QString script = Folder.Write("mail", "#!/bin/sh\ntouch \"$0.started\"\n").ToString();
    QFile::setPermissions(script, QFile::ReadOwner | QFile::ExeOwner);
    // Without these, `xdg-email` finds no desktop to ask and turns to the program in `BROWSER`.
    for (const char* name : {"XDG_CURRENT_DESKTOP", "DESKTOP_SESSION", "DISPLAY"}) qunsetenv(name);
    qputenv("BROWSER", script.toUtf8());
  }
  void AwaitStart() const {
    const QString mark = (Folder / "mail.started").ToString();
    // Watches before the first look for the mark, so a mark made in between still wakes the loop.
    QFileSystemWatcher folder({Folder.Path().ToString()});
    QEventLoop loop;
    QObject::connect(&folder, &QFileSystemWatcher::directoryChanged, &loop, &QEventLoop::quit);
    while (!QFile::exists(mark)) loop.exec();
    // Else the next iteration would take this mark for its own.
    QFile::remove(mark);
  }

  Testing::TempFolder Folder;
};

void ThroughHelper(benchmark::State& state) {
  const MailProgram program;
  const auto channel = std::make_shared<UI::ExternalAppService>(
      FilePath(QCoreApplication::applicationDirPath()).Parent() / "kova-helper");
  const auto service = std::make_shared<MapiExternalService>(channel);
  // The service is both given the channel and registered with it as "mapi", before the first mail
  // goes out.
  channel->RegisterExtension("mapi", service);
  for (auto _ : state) {
    WaitFor(service->SendMailAsync({.To = "bo@example.org", .Subject = "Visit", .Body = "Hello"}, false));
    program.AwaitStart();
  }
}

void Directly(benchmark::State& state) {
  const MailProgram program;
  for (auto _ : state) {
    // Returns without waiting for the process to end; the time runs until the mark appears.
    QProcess::startDetached("xdg-email", {"--utf8", "--subject", "Visit", "--body", "Hello", "bo@example.org"});
    program.AwaitStart();
  }
}

BENCHMARK(ThroughHelper)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Directly)->UseRealTime()->Unit(benchmark::kMillisecond);
const Promise promise("from \"Open the mail\" to the mail program, beside xdg-email alone",
                      Ratio("ThroughHelper", "Directly"), AtMost(3));

}  // namespace
}  // namespace Ivra::MapiPlugin
