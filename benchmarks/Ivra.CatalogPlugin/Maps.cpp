/*
 * Measures a catalogue that is shown on a map: the slowest frame while the map is dragged and
 * zoomed, and the memory that stays after it has passed over many tiles. The tiles come from a
 * test server, whose address is put into the settings first. MapBoard then writes the places,
 * shows them and draws once, so both benchmarks begin with a loaded map and move it through its
 * view model.
 */
#include <thread>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"
#include "Ivra.CatalogPlugin/Map/MapSettings.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Memory.h"
#include "Support/Project/OneSetting.h"
#include "Support/Promise.h"
#include "Support/TileServer.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

using namespace CatalogPlugin;

// A base of MapBoard, not a member, and named first, because bases are built in that order: the
// settings are registered before OpenBoard is built, and the server outlives it. Within it, the
// server comes before the tiles that use it.
struct TileSettings {
  Testing::HttpServer Server;
  Testing::TileServer Tiles{Server};
  TileSettings() {
    Ioc::Instance().RegisterInstance<ISettings>(MakeShared<Testing::OneSetting>(MapSettings::Tiles, Tiles.Address()));
  }
};

/// A catalogue of so many places in one town.
class MapBoard : private TileSettings, public Testing::OpenBoard {
 public:
  explicit MapBoard(int places) : OpenBoard({1280, 800}) {
    Ioc::RegisterDefault<TileService>();
    Project.Register<CatalogFiltersPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
    QByteArray csv = "id;geo;geo;single\n\n";
    for (int i = 0; i < places; ++i) {
      Project.Write(QString("A.search/%1.png").arg(i), "no picture");
      // Spreads the places over a tenth of a degree each way, the same in each run: place 1 lies
      // at about 47.079 and -2.954. The second factor lets the product fit into an int only up to
      // place 20505.
      csv += QByteArray::number(i) + ';' + QByteArray::number(47 + i * 7919 % 10007 * 1e-5) + ';' +
             QByteArray::number(-3 + i * 104729 % 10009 * 1e-5) + ";x\n";
    }
    Project.Write("A.search/_catalog.csv", csv);
    Project.Write(
        "A.search/_meta.json",
        R"({"catalog": {"dataSource": {"display": {"type": "Geo", "latitudeKey": "c1", "longitudeKey": "c2"}}}})");
    auto& item = Show("A.search", {{640, 400}, {1200, 600}});
    auto& catalog = dynamic_cast<CatalogViewModel&>(*item.Instance().ExtensionView());
    WaitUntil([&] { return !catalog.IsLoading(); });
    // The map is not owned here, and it is taken only after the catalogue has loaded.
    Map = catalog.Results()->Map();
    Rest();
    Hands.Picture();
  }
  ~MapBoard() override { Ioc::Instance().Clear(); }

  MapViewModel* Map;
};

/// Fingers that drag the map, and pinch it through five levels and back.
void MoveMap(benchmark::State& state) {
  MapBoard board(static_cast<int>(state.range()));
  FrameWatch watch(board.Hands.Window());
  constexpr int steps = 160, runs = 5;
  for (auto _ : state) {
    // One value for each run. The median of the five keeps a single disturbed run from deciding
    // the result.
    std::vector<double> slowest;
    for (int run = 0; run < runs; ++run) {
      slowest.push_back(0);
      for (int i = 0; i < steps; ++i) {
        // The time starts before the events, so that placing new pins counts as part of the frame.
        const auto start = std::chrono::steady_clock::now();
        QCoreApplication::processEvents();  // New clusters come home, and get their pins.
        watch.Draw([&] {
          // Twenty steps go 180 pixels one way and twenty go back, while the map drifts 4 pixels
          // down or up with each step. Eighty steps of 0.06 zoom by 4.8 levels, and the other
          // eighty undo it.
          board.Map->Pan({i % 40 < 20 ? 9.0 : -9.0, 4});
          board.Map->Zoom(i < steps / 2 ? 0.06 : -0.06, {200, 200});
        });
        const std::chrono::duration<double> lasted = std::chrono::steady_clock::now() - start;
        slowest.back() = std::max(slowest.back(), lasted.count());
        // Leaves time for work on other threads, outside the measured frame.
        std::this_thread::sleep_for(4ms);
      }
    }
    state.SetIterationTime(Median(slowest));
  }
}
BENCHMARK(MoveMap)->Arg(10)->Arg(10000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void PassTiles(benchmark::State& state) {
  MapBoard board(10);
  board.Map->Zoom(3, {200, 200});
  const double before = Testing::ResidentMegabytes();
  for (auto _ : state) {
    for (int i = 0; i < 250; ++i) {  // Each step shows about four new ones.
      board.Map->Pan({-256, 0});
      // Without this wait the map would move on before its tiles had come, and fewer than the
      // 1,000 of the promise would be loaded.
      WaitUntil([&] { return board.Hands.Property("map", "isReady").toBool(); });
      // Fifty of the 250 steps are drawn, so that tiles also take the memory that drawing needs.
      if (i % 5 == 0) board.Hands.Picture();
    }
    state.counters["more"] = Testing::ResidentMegabytes() - before;
  }
}
BENCHMARK(PassTiles)->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise moving("the slowest frame of a moving map of 10,000 results beside 10",
                     Ratio("MoveMap/10000", "MoveMap/10"), AtMost(1.5));
const Promise memory("memory that passing over 1,000 tiles adds", Counter("PassTiles", "more", "MB"), AtMost(80));

}  // namespace
}  // namespace Ivra::Benchmarking
