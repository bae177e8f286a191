#include "Ivra.CatalogPlugin/Map/Internal/ShownTiles.h"

#include <gmock/gmock.h>

#include "Ivra.CatalogPlugin/Map/MapSettings.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Support/ManualClock.h"
#include "Support/Project/OneSetting.h"
#include "Support/TileServer.h"
#include "Support/Waiting.h"

namespace Ivra::CatalogPlugin {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::IsEmpty;

struct StreetMap : testing::Test {
  StreetMap() {
    Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(MapSettings::Tiles, Server.Address()));
  }

  /// The crossing of four tiles, whatever the level.
  static MapView View(double level) { return {.Camera = {{0.5, 0.5}, level}, .Size = {300, 300}}; }

  std::vector<int> Levels() const {
    std::vector<int> levels;
    for (const auto& [tile, pixels] : Tiles.Pictures()) levels.push_back(tile.Zoom);
    return levels;
  }

  HttpServer Web;
  TileServer Server{Web};
  ManualClock Clock;
  ShownTiles Tiles{std::make_shared<TileService>()};
};

TEST_F(StreetMap, ShowsCoarserTilesUntilTheSharpOnesAreThere) {
  Tiles.Show(View(3));
  EXPECT_FALSE(Tiles.IsReady());
  WaitUntil([&] { return Tiles.IsReady(); });
  EXPECT_THAT(Levels(), ElementsAre(3, 3, 3, 3));

  Tiles.Show(View(4));
  EXPECT_THAT(Levels(), ElementsAre(3, 3, 3, 3));
  WaitUntil([&] { return Tiles.IsReady(); });
  EXPECT_THAT(Levels(), ElementsAre(4, 4, 4, 4));
  for (const auto& [tile, pixels] : Tiles.Pictures())
    EXPECT_EQ(pixels.pixel(9, 9), TileServer::ColorOf(tile.Zoom, tile.X, tile.Y));
}

TEST_F(StreetMap, AsksForNothingThatIsOnlyPassed) {
  MapView view = View(3);
  view.IsPassing = true;
  Tiles.Show(view);
  EXPECT_TRUE(Tiles.IsReady());
  EXPECT_THAT(Tiles.Pictures(), IsEmpty());
  Settle();
  EXPECT_THAT(Web.Requests(), IsEmpty());
}

TEST_F(StreetMap, TriesAgainWhatCouldNotBeHad) {
  Web.GoAway();
  Tiles.Show(View(3));
  WaitUntil([&] { return Tiles.IsReady(); });
  EXPECT_TRUE(Tiles.HasFailed());

  Web.ComeBack();
  Clock.Advance(30s);
  WaitUntil([&] { return Tiles.Pictures().size() == 4 && Tiles.IsReady(); });
  EXPECT_FALSE(Tiles.HasFailed());
}

}  // namespace
}  // namespace Ivra::CatalogPlugin
