/*
 * Checks that the editor handles a film of 500 MB well: adding it is compared with cp and sync,
 * and the growth in peak memory is recorded. Deleting and undoing is timed for a film of that size
 * and for one of 1 KB, whose times should be close if the content isn't copied. The film to be
 * added is written once and shared, while each benchmark works in a temporary folder of its own.
 */
#include <sys/resource.h>
#include <QFile>
#include <QProcess>

#include "EditedFolder.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int Megabytes = 500;

const TempFolder& films() {
  // Deriving from the folder lets the constructor fill it as soon as it exists, and the static
  // makes that happen once. The film is written in pieces of 1 MB, so making it needs little
  // memory itself.
  static const struct Filled : TempFolder {
    Filled() {
      QFile file((*this / "Film.mp4").ToString());
      file.open(QIODevice::WriteOnly);
      const QByteArray megabyte(1 << 20, 'x');
      for (int i = 0; i < Megabytes; ++i) file.write(megabyte);
    }
  } folder;
  return folder;
}

double peakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  // Linux gives this value in KB. It is the highest use since the process began and never falls,
  // so a difference shows just what rises above the earlier peak.
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

void Add(benchmark::State& state) {
  const TempFolder files;
  files.MakeFolder("Show");
  const auto editor = Edit(files, "Show");
  const auto film = films().File("Film.mp4");
  // Read after the film has been written and the editor opened, so neither counts as growth.
  const double before = peakMegabytes();
  for (auto _ : state) WaitFor(editor->RootItem()->CreateAddFilesAction({film})->DoAsync());
  state.counters["growth"] = peakMegabytes() - before;
  WaitFor(editor->CleanupAsync());
}

void CpAndSync(benchmark::State& state) {
  const TempFolder target;
  for (auto _ : state) {
    QProcess::execute("cp", {(films() / "Film.mp4").ToString(), target.Path().ToString()});
    // Waits until the copy is on the disk; cp alone may leave it in the system's cache.
    QProcess::execute("sync", {(target / "Film.mp4").ToString()});
  }
}

/// The argument is the film's size in KB.
void DeleteAndUndo(benchmark::State& state) {
  const TempFolder files;
  files.Write("Show/Film.mp4");
  // Sets the length without writing any content: 512,000 * 1,024 bytes make the 500 MB film.
  QFile::resize((files / "Show/Film.mp4").ToString(), state.range() * 1024);
  const auto editor = Edit(files, "Show");
  for (auto _ : state) {
    // Selected anew in each pass, because the delete action is made from the selection. The undo
    // at the end of a pass brings the film back for the next one.
    editor->SetSelectedItem(editor->RootItem()->Children()[0]);
    WaitFor(editor->SelectedItems()->CreateDeleteAction()->DoAsync());
    WaitFor(editor->History()->UndoAsync());
  }
  WaitFor(editor->CleanupAsync());
}

BENCHMARK(Add)->Iterations(1)->Repetitions(7)->UseRealTime();
BENCHMARK(CpAndSync)->Iterations(1)->Repetitions(7)->UseRealTime();
BENCHMARK(DeleteAndUndo)->Arg(1)->Arg(Megabytes * 1024)->UseRealTime()->Unit(benchmark::kMillisecond)->Repetitions(5);
const Promise speed("adding a film of 500 MB beside cp and sync", Ratio("Add", "CpAndSync"), AtMost(1.2));
const Promise memory("memory for that", Counter("Add", "growth", "MB"), AtMost(20));
// The 512000 comes from Megabytes * 1024 and has to change along with that constant.
const Promise deleting("deleting and undeleting it beside one of 1 KB",
                       Ratio("DeleteAndUndo/512000", "DeleteAndUndo/1"), AtMost(2));

}  // namespace
}  // namespace Ivra::Benchmarking
