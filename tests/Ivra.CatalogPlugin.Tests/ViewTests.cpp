#include <gtest/gtest.h>

#include <QCoreApplication>
#include <filesystem>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"
#include "Ivra.CorePlugin/FolderItem/FolderItemPlugins.h"
#include "Ivra.Framework/Services/Res.h"
#include "SeenTiles.h"
#include "StoredSettings.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::Testing {
namespace {

using namespace CatalogPlugin;

/// The sample's catalogues on a board. Without a tile server they have no map.
class CatalogOnBoard : public testing::Test {
 protected:
  CatalogOnBoard() {
    Ioc::RegisterDefault<TileService>();
    Board.Project.Register<CatalogFiltersPlugin>();
    Board.Project.Register<BasePlugin::ImagePlugin>();
    Board.Project.Register<CorePlugin::FolderItemPlugin>();
    const FilePath sample =
        FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Harbour homes";
    std::filesystem::copy(sample.ToString().toStdString(), Board.Project.Folder().ToString().toStdString(),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  }

  CatalogViewModel& Show(const QString& path = "Find a home.search", double angle = 0) {
    UI::BoardItem& item = Board.Show(path, {{640, 400}, {1100, 550}, angle});
    auto& shown = dynamic_cast<CatalogViewModel&>(*item.Instance().ExtensionView());
    WaitUntil([&] { return !shown.IsLoading(); });
    Settle();
    return shown;
  }
  void Tap(const QString& name) {
    Board.Hands.Tap(name);
    Board.Clock.Advance(1s);
  }
  static QStringList Shown(const CatalogViewModel& catalog) {
    QStringList names;
    for (const auto& row : catalog.Results()->Rows().Snapshot()) names.append(row->Name());
    return names;
  }

  ServedBoard Board;
};

TEST_F(CatalogOnBoard, NarrowsBuildingsByTheirFlatsAndComesBackAsItWas) {
  CatalogViewModel* catalog = &Show("Find a home.search", 17);
  Board.Hands.SavePicture("catalog");
  EXPECT_EQ(Shown(*catalog).size(), 8);
  EXPECT_EQ(catalog->Results()->Name(), "8 buildings");

  Tap("Price");
  const QPointF least = Board.Hands.CentreOf("minThumb"), most = Board.Hands.CentreOf("maxThumb"), way = most - least;
  Board.Hands.Press(0, least);
  Board.Hands.Press(1, most);
  Board.Hands.Slide({{0, least + way * 0.1}, {1, most - way * 0.6}});
  EXPECT_EQ(Shown(*catalog).size(), 8) << "a thumb that moves searches nothing";
  Board.Hands.Lift(0);
  Board.Hands.Lift(1);
  Board.Clock.Advance(1s);
  Board.Hands.SavePicture("catalog-price");
  const QStringList cheap = Shown(*catalog);
  EXPECT_LT(cheap.size(), 8);
  EXPECT_TRUE(cheap.contains("Lighthouse Court"));
  Tap("Price");

  Tap("Rooms");
  Tap("1 room");
  Tap("2 rooms");
  Tap("Rooms");
  Board.Hands.SavePicture("catalog-narrowed");
  Tap("Lighthouse Court: 3 flats of 5");
  EXPECT_EQ(Shown(*catalog), (QStringList{"A1", "A5", "A3"})) << "the cheapest first";
  Board.Project->Workspace()[0]->Data().SetValue("catalog.sortMode", "Descending");
  Board.Clock.Advance(1s);
  const QStringList flats{"A3", "A5", "A1"};
  EXPECT_EQ(Shown(*catalog), flats);
  Board.Hands.SavePicture("catalog-flats");

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  catalog = &dynamic_cast<CatalogViewModel&>(*Board.Project->Workspace()[0]->ExtensionView());
  WaitUntil([&] { return !catalog->IsLoading(); });
  EXPECT_EQ(Shown(*catalog), flats);
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave()) << "showing writes nothing";
  Tap(Res::Get("Catalog.Back"));
  Tap(Res::Get("Catalog.ResetFilters"));
  EXPECT_EQ(Shown(*catalog).size(), 8);
}

TEST_F(CatalogOnBoard, TakesTypedBounds) {
  const CatalogViewModel& catalog = Show();
  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.UpTo"));
  Board.Hands.Type("１۵0x900");
  Board.Hands.Key(Qt::Key_Return);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog), QStringList{"Lighthouse Court"});
  EXPECT_TRUE(Board.Hands.TryFind("1 flat of 5"));
  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.UpTo"));
  for (int i = 0; i < 10; ++i) {
    Board.Hands.Key(Qt::Key_Backspace);
    Board.Hands.Key(Qt::Key_Delete);
  }
  Board.Hands.Key(Qt::Key_Return);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog).size(), 8) << "an empty bound is open";

  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.From"));
  Board.Hands.Type("180000");
  Board.Hands.Key(Qt::Key_Return);
  Board.Clock.Advance(1s);
  EXPECT_TRUE(Board.Hands.TryFind("4 flats of 5"));
  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.UpTo"));
  Board.Hands.Type("90000");
  Board.Hands.Key(Qt::Key_Return);
  Board.Clock.Advance(1s);
  EXPECT_TRUE(Board.Hands.TryFind("4 flats of 5")) << "a bound beyond the other doesn't count";

  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.From"));
  Board.Hands.Type("1");
  Tap(Res::Get("Catalog.ResetFilters"));
  Tap("Price");
  EXPECT_EQ(Shown(catalog).size(), 8) << "the reset came later";
  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.UpTo"));
  Board.Hands.Type("150900");
  Tap("Price");
  EXPECT_EQ(Shown(catalog), QStringList{"Lighthouse Court"}) << "closing the panel ends typing, too";
}

TEST_F(CatalogOnBoard, KeepsABuildingOpenWhileEachFilterAcceptsOneOfItsFlats) {
  const CatalogViewModel& catalog = Show();
  Tap("Lighthouse Court: 5 flats of 5");
  Tap("Rooms");
  Tap("1 room");
  Tap("Rooms");
  EXPECT_EQ(Shown(catalog), QStringList{"A2"});
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Catalog.ResetFilters"))) << "after the first choice";
  Tap("Price");
  Tap("Price – " + Res::Get("Catalog.From"));
  Board.Hands.Type("180000");
  Board.Hands.Key(Qt::Key_Return);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog), QStringList());
  EXPECT_EQ(catalog.Results()->Name(), "Lighthouse Court");
}

TEST_F(CatalogOnBoard, ShowsLargePricesWholeAndLetsGoOfThumbsThatMeet) {
  Board.Project.Write("Castles.search/_catalog.csv", "id;price\n;Price\nKeep;12500000\nHut;90000\n");
  for (const char* picture : {"Keep.jpg", "Hut.jpg"}) Board.Project.Write(QString("Castles.search/") + picture, "");
  const CatalogViewModel& catalog = Show("Castles.search");
  Tap("Price");
  const QQuickItem& most = *Board.Hands.Find("Price – " + Res::Get("Catalog.UpTo"));
  EXPECT_LE(most.implicitWidth(), most.width());
  Board.Hands.SavePicture("catalog-large-price");

  const QPointF start = Board.Hands.CentreOf("minThumb"), end = Board.Hands.CentreOf("maxThumb");
  Board.Hands.Drag(start, end);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog), QStringList{"Keep"});
  Board.Hands.Drag(end, start);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog).size(), 2) << "the lower one comes back";
  Board.Hands.Drag(end, start);
  Board.Hands.Drag(start, end);
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(catalog).size(), 2) << "and so does the upper one";
}

TEST_F(CatalogOnBoard, FindsNamesWithDotsAndTurnsTheOrderOfTheFlatsAlone) {
  Board.Project.Write("_data.json", R"({"towers": {
    "St. Mary": {"floors": 3, "news": "New", "flats": {"A.12": {"floors": 1, "state": "Sold"}, "B": {"floors": 2}}},
    "Mill": {"floors": 9, "flats": {"1": {"floors": 1}}}}})");
  Board.Project.Write("Towers.search/_meta.json", R"({"catalog": {"sort": {"sortKey": "floors"},
    "dataSource": {"valueKey": "towers", "bannerKey": "news",
                   "children": {"relativeKey": "flats", "itemsPath": ".", "bannerKey": "state"}},
    "filters": [{"type": "int", "relativeKey": "floors"}, {"type": "int", "relativeKey": "[flats].floors"}]}})");
  for (const char* flat : {"St. Mary/A.12.jpg", "St. Mary/B.jpg", "Mill/1.jpg"})
    Board.Project.Write(QString("Towers.search/") + flat, "");
  const auto banner = [](const CatalogViewModel& catalog) {
    return catalog.Results()->Rows().Snapshot().front()->BannerText();
  };
  CatalogViewModel* catalog = &Show("Towers.search");
  const QStringList towers{"St. Mary", "Mill"};
  EXPECT_EQ(Shown(*catalog), towers);
  EXPECT_EQ(banner(*catalog), "New");
  Tap("St. Mary");
  EXPECT_EQ(Shown(*catalog), (QStringList{"A.12", "B"}));
  EXPECT_EQ(banner(*catalog), "Sold");

  Board.Project->Workspace()[0]->Data().SetValue("catalog.sortMode", "Descending");
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(*catalog), (QStringList{"B", "A.12"}));
  Tap(Res::Get("Catalog.Back"));
  EXPECT_EQ(Shown(*catalog), towers);
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  catalog = &dynamic_cast<CatalogViewModel&>(*Board.Project->Workspace()[0]->ExtensionView());
  WaitUntil([&] { return !catalog->IsLoading(); });
  EXPECT_EQ(Shown(*catalog), towers);
}

TEST_F(CatalogOnBoard, OffersInACombinedFilterWhatTheChoicesBeforeLeave) {
  const CatalogViewModel& catalog = Show();
  Tap("Quarter");
  Tap("Old town");
  Tap("Quarter");
  Tap("Street");
  EXPECT_FALSE(Board.Hands.TryFind("Mill Road"));
  Tap("Rope Walk");
  EXPECT_EQ(Shown(catalog), QStringList{"Net Loft"});
  Tap("Street");
  Tap("Quarter");
  Tap("East beach");
  EXPECT_EQ(Shown(catalog), (QStringList{"Dune View", "Tidewater"}));
  const auto& data = Board.Project->Workspace()[0]->Data();
  EXPECT_EQ(data.GetValue("street", QStringList()), QStringList("Beach Road")) << "the only one that is left";
}

TEST_F(CatalogOnBoard, ReadsACsvFileOrElseListsAllDocuments) {
  Board.Project.Register<CorePlugin::HiddenFolderItemPlugin>();
  Board.Project.Register<CorePlugin::IgnoreFolderItemPlugin>();
  for (const char* hidden : {"Drafts.hidden/Offer.jpg", "Old.ignore/Boat.jpg"}) Board.Project.Write(hidden, "");
  const CatalogViewModel& boats = Show("Boats for hire.search");
  EXPECT_EQ(Shown(boats), (QStringList{"Gull", "Petrel", "Otter", "Heron", "Skiff"}));
  Tap("Kind");
  Tap("Sail");
  EXPECT_EQ(Shown(boats), (QStringList{"Gull", "Petrel"}));
  Board.Hands.SavePicture("catalog-csv");

  const CatalogViewModel& all = Show("Everything.search");
  EXPECT_EQ(Shown(all).size(), 11);
  Tap(Res::Get("Catalog.UniverseDocuments"));
  Board.Hands.Type("loft, boats");
  EXPECT_EQ(Shown(all).size(), 11) << "still typing";
  Board.Clock.Advance(1s);
  EXPECT_EQ(Shown(all), (QStringList{"Boats for hire", "Net Loft by day"}));
  Board.Hands.SavePicture("catalog-documents");
}

/// The colours of the tiles tell which they are.
class CatalogWithMap : protected MapServer, public CatalogOnBoard {
 protected:
  MapViewModel& Map(double angle = 0) {
    MapViewModel* map = Show("Find a home.search", angle).Results()->Map();
    if (!map) throw InvalidOperationException("There is no map.");
    Land();
    return *map;
  }
  /// Lets a flight end, and what it needs come.
  void Land() {
    Board.Clock.Advance(2s);
    WaitUntil([&] { return Board.Hands.Property("map", "isReady").toBool(); });
  }
  bool ShowsTileAt(const MapViewModel& map, QPointF point) {
    return Testing::ShowsTileAt(Board.Hands.Picture(), *Board.Hands.Find("map"), map, point);
  }
};

TEST_F(CatalogWithMap, ShowsTheStreetsUnderItsPins) {
  MapViewModel& map = Map();
  Board.Hands.SavePicture("map");
  EXPECT_TRUE(ShowsTileAt(map, {700, 600}));
  EXPECT_TRUE(ShowsTileAt(map, {1000, 300}));
  for (const HttpRequest& request : Server.Requests()) EXPECT_TRUE(request.Headers["user-agent"].startsWith("Kova"));
}

TEST_F(CatalogWithMap, TakesFingersWhileItsToggleIsOn) {
  MapViewModel& map = Map();
  const auto& item = *Board->AllItems()[0];
  const auto drag = [&] {
    const QPointF place = item.Geometry().Center;
    const MapCamera camera = map.Camera();
    Board.Hands.Drag({900, 500}, {840, 470});
    Board.Clock.Advance(2s);
    return std::pair(item.Geometry().Center != place, map.Camera() != camera);
  };
  EXPECT_EQ(drag(), std::pair(false, true)) << "the map moves";
  const double level = map.Camera().ZoomLevel;
  Board.Hands.Wheel({900, 500}, 2);
  EXPECT_NEAR(map.Camera().ZoomLevel, level + 1, 0.01);
  Board.Hands.Wheel({900, 500}, -2);

  Tap(Res::Get("Catalog.Action.MoveMap"));
  EXPECT_EQ(drag(), std::pair(true, false)) << "the item moves";
  map.Unfocus();  // It may have glided far.
  Land();
  Tap("Tidewater\nEast beach");
  Board.Hands.SavePicture("map-flyout");
  const MapCamera left = map.Camera();
  Tap("Tidewater");
  EXPECT_EQ(Board.Project->Workspace().Count(), 1);
  EXPECT_TRUE(Board.Hands.TryFind("G1") || Board.Hands.TryFind("H1")) << "a pin answers all the same";
  Tap(Res::Get("Catalog.Back"));
  Land();
  EXPECT_EQ(map.Camera(), left);
}

TEST_F(CatalogWithMap, EachTapOnAPinOpensItsList) {
  MapViewModel& map = Map();
  int opened = 0;
  const auto listening = map.Opened.Subscribe([&](const auto&) { ++opened; });
  const auto whereIsTidewater = [&] {
    auto* pins = map.property("pins").value<Framework::UI::ViewModelListModel*>();
    for (int row = 0; row < pins->Count(); ++row)
      if (const auto& pin = dynamic_cast<MapPinViewModel&>(*pins->Get(row)); pin.Title().startsWith("Tidewater")) {
        const QQuickItem& streets = *Board.Hands.Find("map");
        const QPointF away = (pin.Place() - map.Camera().Center) * WorldSize(map.Camera().ZoomLevel);
        return streets.mapToScene(streets.boundingRect().center() + away - QPointF(0, 15));
      }
    throw ArgumentException("Tidewater has no pin.");
  };
  for (int taps = 1; taps <= 3; ++taps) {
    Board.Hands.Tap(whereIsTidewater());
    Land();
    EXPECT_EQ(opened, taps);
  }
}

TEST_F(CatalogWithMap, KeepsTilesAsLongAsItsServerAllows) {
  const TileId tile{12, 2074, 1409};
  const auto get = [&](TileService& service, TileId id) { return WaitFor(service.GetTileAsync(id, false, {})); };
  const auto service = Resolve<TileService>();
  const TileService::Tile first = get(*service, tile);
  ASSERT_FALSE(first.Pixels.isNull());
  EXPECT_EQ(first.Pixels.pixel(9, 9), TileServer::ColorOf(12, 2074, 1409));
  EXPECT_TRUE(get(*service, {20, 5, 5}).IsRefused);

  Tiles.Next = HttpResponse{.Body = "<html>Welcome to our hotel</html>"};
  EXPECT_TRUE(get(*service, {12, 1, 1}).Pixels.isNull());
  EXPECT_FALSE(get(*service, {12, 1, 1}).Pixels.isNull()) << "the page was no tile, and isn't kept";

  const Milliseconds start = Clock::Current().Elapsed();
  Tiles.Next = HttpResponse{.Status = 429, .Headers = {{"Retry-After", "7"}}};
  auto busy = service->GetTileAsync({12, 2, 2}, false, {});
  const auto advance = [&] { Board.Clock.Advance(1s); };
  while (!busy.IsDone()) {
    advance();
    Settle();
  }
  EXPECT_FALSE(busy.Result().Pixels.isNull());
  EXPECT_GE(Clock::Current().Elapsed() - start, 7s);

  Server.GoAway();
  TileService afterRestart;
  EXPECT_FALSE(get(afterRestart, tile).Pixels.isNull()) << "from the disk";
  EXPECT_TRUE(get(afterRestart, {12, 3, 3}).Pixels.isNull());
}

TEST_F(CatalogOnBoard, SaysWhenItCannotBeRead) {
  Board.Project.Write("Odd.search/_meta.json", R"({"catalog": {"filters": [7]}})");
  Board.Project.Write("Short.search/_catalog.csv", "id;price");
  for (const char* path : {"Odd.search", "Short.search"}) {
    const auto item = Board.Project.Find(path);
    WaitFor(item->EnsurePreparedAsync());
    EXPECT_EQ(item->State(), ItemState::Error) << path;
    EXPECT_FALSE(item->ErrorDescription().isEmpty());
  }
}

}  // namespace
}  // namespace Ivra::Testing
