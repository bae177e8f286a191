/*
 * Downloads 1 GB from a local server through the background sync service, beside curl doing the
 * same. Each round starts a Spout, which serves a single connection from its own thread and is
 * waited for when the round ends. Ours also checks the size of the file and reports the growth of
 * the memory peak. The promises ask for at least 0.7 of curl's speed and at most 32 MB more
 * memory.
 */
#include <sys/resource.h>
#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>

#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"
#include "Support/FakeNetwork.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr qint64 Megabyte = 1 << 20, Size = 1024 * Megabyte;

/// Answers one request with a gigabyte, from a thread of its own and in constant memory.
class Spout {
 public:
  // Without a given port the system picks a free one, so the address is known only after listen().
  // The server must move while its old thread still owns it, and before the new thread starts to
  // use it.
  Spout() {
    _server.listen(QHostAddress::LocalHost);
    Url = QUrl("http://127.0.0.1:" + QString::number(_server.serverPort()));
    _server.moveToThread(_thread.get());
    _thread->start();
  }
  // Waits until serve() has returned, as it works on members of this object.
  ~Spout() { _thread->wait(); }

  QUrl Url;

 private:
  void serve() {
    // Gives up after ten seconds, so that the destructor does not wait forever if nobody connects.
    if (_server.waitForNewConnection(10'000)) {
      const std::unique_ptr<QTcpSocket> socket(_server.nextPendingConnection());
      // Waits for the first bytes of the request before answering. Their content does not matter.
      socket->waitForReadyRead();
      socket->write("HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(Size) + "\r\n\r\n");
      const QByteArray block(Megabyte, 'x');
      // Sends 1,024 blocks of 1 MB. Each has to leave the socket's buffer before the next is
      // written, which keeps the memory constant.
      for (qint64 sent = 0; sent < Size; sent += Megabyte) {
        socket->write(block);
        while (socket->bytesToWrite() > 0 && socket->waitForBytesWritten()) continue;
      }
    }
    _server.close();
  }

  QTcpServer _server;
  // Declared after the server, which it uses, so it is created later and destroyed earlier.
  std::unique_ptr<QThread> _thread{QThread::create([this] { serve(); })};
};

double PeakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

void Ours(benchmark::State& state) {
  const auto service = std::make_shared<Core::UI::BackgroundSyncService>(
      [] { return Core::UI::SyncLimits(); }, std::make_shared<Framework::HttpClientService>(),
      std::make_shared<Testing::FakeNetwork>(), nullptr);
  // Static, so all repetitions measure from the peak before the first one. If the first raises it
  // by 20 MB and the others by nothing, each still reports 20.
  static const double before = PeakMegabytes();
  const Testing::TempFolder folder;
  for (auto _ : state) {
    const Spout spout;
    const auto download = service->GetOrCreateDownload(spout.Url, folder.Folder(), "film", Size, {}).Transfer;
    WaitFor(download->StartOrResumeAsync());
  }
  if (QFile((folder / "film").ToString()).size() != Size) state.SkipWithError("The file is not whole.");
  state.counters["memory"] = PeakMegabytes() - before;
}

void Curl(benchmark::State& state) {
  const Testing::TempFolder folder;
  for (auto _ : state) {
    // Starting and ending the server falls into the timed part here as in Ours, so it weighs on
    // both sides alike.
    const Spout spout;
    if (QProcess::execute("curl", {"-s", "--noproxy", "*", "-o", (folder / "film").ToString(), spout.Url.toString()}))
      state.SkipWithError("curl failed.");
  }
}

BENCHMARK(Ours)->UseRealTime()->Iterations(1)->Repetitions(3);
BENCHMARK(Curl)->UseRealTime()->Iterations(1)->Repetitions(3);
const Promise speed("downloading 1 GB, speed beside curl", Ratio("Curl", "Ours"), AtLeast(0.7));
const Promise memory("downloading 1 GB, extra memory", Counter("Ours", "memory", "MB"), AtMost(32));

}  // namespace
}  // namespace Ivra::Benchmarking
