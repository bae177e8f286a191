#include <QDeadlineTimer>
#include <QProcess>
#include <QThread>

#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

bool anyFileSays(const QDir& folder, QByteArrayView words) {
  return std::ranges::any_of(folder.entryList({"*"}, QDir::Files), [&](const QString& name) {
    QFile file(folder.filePath(name));
    return file.open(QFile::ReadOnly) && file.readAll().contains(words);
  });
}

/// Both programs tell of their frame in a file of the same folder: ours in its log, the peer on its error output.
void start(benchmark::State& state, const QString& program) {
  ApplicationDataContainer().SetValue("app.firstRun", false);  // The promise is about the start page.
  QDir logs((ApplicationData::LocalCacheFolder() / "logs").ToString());
  while (state.KeepRunning()) {
    logs.removeRecursively();
    logs.mkpath(logs.path());
    QProcess process;
    process.setStandardErrorFile(logs.filePath("errors.txt"));
    const auto begin = std::chrono::steady_clock::now();
    process.start(QCoreApplication::applicationDirPath() + "/" + program, {});
    if (!process.waitForStarted()) return state.SkipWithError("The program does not start.");
    for (const QDeadlineTimer patience(10'000); !anyFileSays(logs, "on the screen"); QThread::usleep(500))
      if (patience.hasExpired()) return state.SkipWithError("No frame came.");
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    process.kill();
    process.waitForFinished();
  }
}

void Kova(benchmark::State& state) { start(state, "../kova"); }
void EmptyWindow(benchmark::State& state) { start(state, "EmptyWindow"); }

BENCHMARK(Kova)->UseManualTime()->Iterations(1)->Repetitions(12)->Unit(benchmark::kMillisecond);
BENCHMARK(EmptyWindow)->UseManualTime()->Iterations(1)->Repetitions(12)->Unit(benchmark::kMillisecond);
const Promise promise("from process start to the first page's frame", Ratio("Kova", "EmptyWindow"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
