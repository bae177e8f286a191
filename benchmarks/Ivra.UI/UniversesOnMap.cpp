/*
 * Measures how long the start page takes to show its universes, with and without a map of areas,
 * and how fast it answers a touch on an area. The documents are written first, and the application
 * is created on top of them. A Visit then enters the start page from another page and answers what
 * is on it, while arrive and TouchArea draw frame after frame until the expected tile is there.
 * Both report manual time, so the preparation before their clocks start is left out.
 */
#include <QRandomGenerator>

#include "FrameWatch.h"
#include "Ivra.Framework/UI/Controls/Pictures/OutlineMap.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/Map/AreaContainerPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Support/App/RunningApp.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Project/SourceFolder.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

// With 100 areas this makes the 500 universes that the first promise speaks of.
constexpr int universesInEach = 5;

/// A rough square of so many points, in a box of 1000 × 1000 that has room for a hundred.
QString outline(int number, int points) {
  // Seeded with the number, so an area has the same coast in each run.
  QRandomGenerator coast(number);
  QStringList path;
  for (int i = 0; i < points; ++i) {
    // The radius stays below 48, within a cell of 100. Area 37 has its centre at 750, 350 and so
    // reaches from 702 to 798 at most. Numbers from 100 on would leave the box.
    const double turn = 2 * M_PI * i / points, radius = 40 + 8 * coast.generateDouble();
    path << QString("%1,%2")
                .arg(50 + number % 10 * 100 + radius * std::cos(turn), 0, 'f', 2)
                .arg(50 + number / 10 * 100 + radius * std::sin(turn), 0, 'f', 2);
  }
  return "M" + path.join(" L") + " Z";
}

/// Fills the documents: universes in so many areas, on a map or without one.
void fillDocuments(qint64 areas, bool hasMap, const char* mode) {
  const Testing::SourceFolder documents;
  // Clears what an earlier benchmark may have left, or five areas could be measured among a
  // hundred.
  QDir(documents.Path.ToString()).removeRecursively();
  JsonArray map;
  for (int i = 0; i < areas; ++i) {
    const QString code = QString("a%1").arg(i);
    // The code ties the two together: a universe carries it as its "area", the key that the
    // display settings name below.
    map.append(JsonObject{{"name", "Area " + code}, {"code", code}, {"path", outline(i, 500)}});
    for (int j = 0; j < universesInEach; ++j)
      documents.Write(QString("%1 %2/_data.json").arg(code).arg(j), R"({"area": ")" + code.toUtf8() + "\"}");
  }
  if (hasMap) {
    const JsonObject container{{"boundingBoxWidth", 1000}, {"boundingBoxHeight", 1000}, {"areas", map}};
    const JsonObject display{{"areas", JsonObject{{"key", "area"}, {"areaContainer", container}}}};
    documents.Write("_meta.json", Json(JsonObject{{"universes", JsonObject{{"display", display}}}}).ToText().toUtf8());
  }
  documents.Write("_settings.json", QByteArray(R"({"kova": {"start": {"ui": {"mode": ")") + mode + "\"}}}}");
}

/// The start page from another page, in the application that runs.
struct Visit {
  // Passing through another page makes the start page be entered anew. The visit keeps a reference
  // to the application, which has to outlive it.
  explicit Visit(Testing::RunningApp& app) : App(app) {
    app.Shell().NavigateTo<UI::SetupLoadingPageViewModel>();
    IdleFor(300ms);
    app.Shell().NavigateTo<UI::StartPageViewModel>();
    Page = app.Page<UI::StartPageViewModel>();
  }

  // Null as long as the viewer shows something other than a map.
  std::shared_ptr<UI::AreaContainerPageViewModel> Map() const {
    return std::dynamic_pointer_cast<UI::AreaContainerPageViewModel>(Page->Viewer().ViewModel);
  }
  // The condition is tested before the first frame, so one that already holds costs no frame.
  void NextFrameUntil(const std::function<bool()>& condition) const {
    while (!condition()) WaitFor(App.Shell().NextFrameAsync());
  }
  bool ShowsTile(const QString& name) const { return App.TryFind(name) != nullptr; }
  /// The same, at a cost that does not depend on the map.
  static bool ShowsTileIn(QQuickItem* list, const QString& name) {
    // Searches only beneath the list. A tile that still exists but is hidden does not count as
    // shown.
    return std::ranges::any_of(FindChildrenImplementing<Framework::UI::PressArea>(list), [&](const QQuickItem* tile) {
      return tile->isVisible() && tile->property("accessibleName") == name;
    });
  }
  // Needs an OutlineMap in the window, since it takes the first one found without asking. The
  // extra frame brings the sharpened outlines to the screen.
  void AwaitDrawing() const {
    WaitFor(FindChildrenImplementing<Framework::UI::OutlineMap>(App.Window().contentItem()).front()->SharpenAsync());
    WaitFor(App.Shell().NextFrameAsync());
  }

  Testing::RunningApp& App;
  std::shared_ptr<UI::StartPageViewModel> Page;
};

/// From entering the page until the map or the plain tiles are there.
void arrive(benchmark::State& state, bool hasMap, const char* mode) {
  fillDocuments(state.range(), hasMap, mode);
  Testing::RunningApp app({.Size = {1920, 1080}});
  double held = 0;
  while (state.KeepRunning()) {
    const Visit visit(app);
    const auto start = Stopwatch::now();
    // The first letter tells "Map" from "Default". In the other cases no map is awaited, as the
    // loop on Map() would go on for as long as there is none.
    if (hasMap && *mode == 'M') {
      const HomeThreadWatch reading;
      while (!visit.Map()) IdleFor(1ms);
      while (!visit.Map()->IsLoaded()) IdleFor(1ms);
      // Keeps the longest hold of all visits, not that of the last; it stays 0 where no map is
      // awaited.
      held = std::max(held, reading.LongestHoldInMs());
    }
    visit.NextFrameUntil([&] { return visit.ShowsTile("a0 0"); });
    if (visit.Map()) visit.AwaitDrawing();
    state.SetIterationTime(std::chrono::duration<double>(Stopwatch::now() - start).count());
  }
  state.counters["held"] = held;
}

// The four benchmarks pair documents with and without a map with either mode. ArriveWithoutMap is
// the odd case, in which the settings ask for a map that the documents do not have.
void ArriveAtMap(benchmark::State& state) { arrive(state, true, "Map"); }
void ArriveAtTiles(benchmark::State& state) { arrive(state, true, "Default"); }
void ArriveWithoutMap(benchmark::State& state) { arrive(state, false, "Map"); }
void ArriveWithoutMode(benchmark::State& state) { arrive(state, false, "Default"); }

/// From a touch until the area has its new fill, and the list its first tile.
void TouchArea(benchmark::State& state) {
  fillDocuments(state.range(), true, "Map");
  Testing::RunningApp app({.Size = {1920, 1080}});
  const Visit visit(app);
  visit.NextFrameUntil([&] { return visit.ShowsTile("a0 0"); });
  visit.AwaitDrawing();
  // Starts at a tile and climbs to the nearest ancestor that clips, which is taken as the list.
  // One has to exist, or the climb would run past the root.
  QQuickItem* list = app.Find("a0 0");
  while (!list->clip()) list = list->parentItem();
  int next = 0;
  while (state.KeepRunning()) {
    IdleFor(100ms);
    // Goes 1, 2, 3, 4 and back to 1, so each touch picks another area than the last. Area 0 is
    // left out because its tile has to vanish, and five areas are enough.
    next = 1 + next % 4;
    // Looked up before the clock starts, since the search depends on the size of the map.
    const QPointF area = app.CentreOf(QString("Area a%1").arg(next));
    const auto start = Stopwatch::now();
    app.Tap(area);
    visit.NextFrameUntil(
        [&] { return Visit::ShowsTileIn(list, QString("a%1 0").arg(next)) && !Visit::ShowsTileIn(list, "a0 0"); });
    visit.AwaitDrawing();
    state.SetIterationTime(std::chrono::duration<double>(Stopwatch::now() - start).count());
  }
}

BENCHMARK(ArriveAtMap)->Arg(100)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(ArriveAtTiles)->Arg(100)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(ArriveWithoutMap)->Arg(100)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(ArriveWithoutMode)->Arg(100)->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(TouchArea)->Arg(100)->Arg(5)->UseManualTime()->Iterations(40)->Unit(benchmark::kMillisecond);

// A ratio divides median times: 180 ms with the map and 100 ms for the tiles give 1.8, which is
// within 2.
const Promise promises[] = {
    {"a map of 500 universes in 100 areas, to their plain tiles", Ratio("ArriveAtMap/100", "ArriveAtTiles/100"),
     AtMost(2)},
    {"the home thread's longest hold while the universes' data is read", Counter("ArriveAtMap/100", "held", "ms"),
     AtMost(16)},
    {"a source without a map in the map's mode, to the usual mode",
     Ratio("ArriveWithoutMap/100", "ArriveWithoutMode/100"), AtMost(1.1)},
    {"a touch on a map of 100 areas, to one of 5", Ratio("TouchArea/100", "TouchArea/5"), AtMost(1.5)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
