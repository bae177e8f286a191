#include <sys/resource.h>
#include <QFile>
#include <QProcess>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/Project/OpenProject.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using Testing::OpenProject;

constexpr int Megabytes = 1024;

const FilePath& largeFile() {
  static const Testing::TempFolder folder;
  static const FilePath path = [] {
    QFile file((folder / "film.bin").ToString());
    file.open(QIODevice::WriteOnly);
    const QByteArray megabyte(1 << 20, 'x');
    for (int i = 0; i < Megabytes; ++i) file.write(megabyte);
    return FilePath(file.fileName());
  }();
  return path;
}

double peakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return double(usage.ru_maxrss) / 1024;
}

void Import(benchmark::State& state) {
  OpenProject project;
  const auto item = project->Imported().CreateFileImportItem(FileAt(largeFile()));
  const double before = peakMegabytes();
  int reports = 0;
  const ItemProgressInfo progress{
      .Receiver = [&](const QString&, std::optional<double> done) { reports += done.has_value(); }};
  for (auto _ : state) WaitFor(item->EnsureLoadedAsync(progress));
  if (item->State() != Core::ItemState::Loaded) state.SkipWithError("The import failed.");
  // The file goes with the test's folder. A recycle bin would fill up, and the next rounds wait for the disk.
  WaitFor(project->CloseAsync(UnsavedImports::Keep));
  state.counters["growth"] = peakMegabytes() - before;
  state.counters["reports"] = reports;
}

void Cp(benchmark::State& state) {
  const Testing::TempFolder target;
  const QString source = largeFile().ToString();
  for (auto _ : state) QProcess::execute("cp", {source, target.Path().ToString()});
}

/// Stopped at its first news, it must leave most of the file uncopied, and nothing behind.
void Cancel(benchmark::State& state) {
  OpenProject project;
  const auto item = project->Imported().CreateFileImportItem(FileAt(largeFile()));
  std::stop_source stop;
  const auto stopSoon = [&](const QString&, std::optional<double> done) { done&& stop.request_stop(); };
  for (auto _ : state) {
    WaitFor(FailureOf(item->EnsureLoadedAsync({stopSoon, stop.get_token()})));
    WaitFor(project->CloseAsync(UnsavedImports::Keep));  // Waits for the copy to give up.
  }
  if (!project.Files.Tree().contains("session/imported/")) state.SkipWithError("A file was left behind.");
}

// The first rounds also pay for memory that the system has never handed out before.
BENCHMARK(Import)->Iterations(1)->Repetitions(8)->UseRealTime();
BENCHMARK(Cp)->Iterations(1)->Repetitions(8)->UseRealTime();
BENCHMARK(Cancel)->Iterations(1)->Repetitions(3)->UseRealTime();
const Promise speed("speed of importing 1 GB beside cp", Ratio("Cp", "Import"), AtLeast(0.8));
const Promise memory("memory for importing 1 GB", Counter("Import", "growth", "MB"), AtMost(32));
const Promise news("progress while importing 1 GB", Counter("Import", "reports", "reports"), AtLeast(10));
const Promise cancelling("a cancelled import beside a whole one", Ratio("Cancel", "Import"), AtMost(0.5));

}  // namespace
}  // namespace Ivra::Benchmarking
