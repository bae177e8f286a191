/*
 * Measures how the start page copes with a documents folder of many universes. The folder is
 * filled first, then `Entrance` goes back and forth between a waiting screen and the start page.
 * One benchmark times the first frame against that of an empty folder; the other watches how long
 * the home thread is held while universes and project descriptions come in afterwards.
 */
#include <QBuffer>

#include "FrameWatch.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectInfoViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Support/App/RunningApp.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Project/SourceFolder.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

// 200 universes with ten each make the 2,000 projects of the promise.
constexpr int projectsEach = 10;

/// Each universe and each project has a picture.
void fillDocuments(qint64 universes) {
  const Testing::SourceFolder documents;
  // Filling is slow, so a folder with the right number of universes is kept. Only that number is
  // compared: after a change to what is written below, delete the folder by hand.
  if (QDir(documents.Path.ToString()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size() == universes) return;
  QDir(documents.Path.ToString()).removeRecursively();
  for (int i = 0; i < universes; ++i) {
    QImage pixels(400, 225, QImage::Format_RGB32);
    pixels.fill(QColor::fromHsv(i, 200, 200));
    QBuffer picture;
    pixels.save(&picture, "JPG");
    const QString universe = QString("Universe %1").arg(i);
    documents.Write(universe + "/_preview.jpg", picture.data());
    // The third argument spreads the projects over 0 to 699: universe 150 with project 3 gives 750
    // % 700 = 50.
    for (int j = 0; j < projectsEach; ++j)
      documents.AddProject(universe, {.Name = QString("Project %1-%2").arg(i).arg(j)}, (i + 200 * j) % 700,
                           picture.data());
  }
}

/// The application on its waiting screen, from which the start page is entered.
struct Entrance : Testing::RunningApp {
  Entrance() : RunningApp({.Size = {1920, 1080}}) {}

  void Leave() {
    Shell().NavigateTo<UI::SetupLoadingPageViewModel>();
    IdleFor(300ms);
  }
  // Returns once the next frame after the navigation is done; the local loop keeps the application
  // running until then.
  void Enter() {
    QEventLoop loop;
    Shell().NavigateTo<UI::StartPageViewModel>();
    Shell().NextFrameAsync().WhenDone([&] { loop.quit(); });
    loop.exec();
  }
};

void FirstFrame(benchmark::State& state) {
  fillDocuments(state.range());
  Entrance app;
  while (state.KeepRunning()) {
    // Leaving and its pause stay outside the measured time.
    app.Leave();
    const auto start = Stopwatch::now();
    app.Enter();
    state.SetIterationTime(std::chrono::duration<double>(Stopwatch::now() - start).count());
  }
}

// Adds up flags, one for each described project. The cast is unchecked, so the groups must hold
// nothing but project tiles.
qint64 describedProjects(UI::SourceViewModel& source) {
  qint64 count = 0;
  for (const UI::TileGroup& group : source.Projects()->ProjectGroups()->Groups())
    for (const auto& tile : group.Tiles) count += static_cast<UI::ProjectInfoViewModel&>(*tile).Facts().IsDescribed;
  return count;
}

/// From the first frame until the universes are shown, and then all projects are described.
void Arrival(benchmark::State& state) {
  fillDocuments(state.range());
  Entrance app;
  while (state.KeepRunning()) {
    app.Leave();
    app.Enter();
    const auto page = app.Page<UI::StartPageViewModel>();
    // Starts after the first frame, so that entering the page does not count as a hold.
    const HomeThreadWatch watch;
    while (!page->SelectedSource()->HasUniverses()) IdleFor(20ms);
    IdleFor(2s);
    page->ChooseAction(true);
    do IdleFor(500ms);
    while (describedProjects(*page->SelectedSource()) < state.range() * projectsEach);
    state.counters["held"] = watch.LongestHoldInMs();
  }
}

BENCHMARK(FirstFrame)->Arg(0)->Arg(200)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(Arrival)->Arg(200)->Iterations(1)->Repetitions(7)->Unit(benchmark::kMillisecond);

const Promise firstFrame("the start page's first frame with 2,000 projects and 200 universes, to that with none",
                         Ratio("FirstFrame/200", "FirstFrame/0"), AtMost(1.2));
const Promise held("the home thread's longest hold while they arrive", Counter("Arrival/200", "held", "ms"),
                   AtMost(16));

}  // namespace
}  // namespace Ivra::Benchmarking
