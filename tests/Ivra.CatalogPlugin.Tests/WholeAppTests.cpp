#include <gtest/gtest.h>

#include <filesystem>

#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.CatalogPlugin/PluginRegistar.h"
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/Controls/Board/ItemLayer.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "SeenTiles.h"
#include "StoredSettings.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::Testing {
namespace {

using namespace CatalogPlugin;

class HomesOnAMap : public MapServer, public testing::Test {
 protected:
  HomesOnAMap() {
    const FilePath sample =
        FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Harbour homes";
    std::filesystem::copy(sample.ToString().toStdString(), App.Project.Folder().ToString().toStdString(),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  }

  CatalogViewModel& Catalog() {
    const auto board = App.Board().AllItems();
    const auto item = std::ranges::find_if(board, [](const UI::BoardItem* each) {
      return dynamic_cast<CatalogViewModel*>(each->Instance().ExtensionView().get()) != nullptr;
    });
    auto& catalog = dynamic_cast<CatalogViewModel&>(*(*item)->Instance().ExtensionView());
    WaitUntil([&] { return !catalog.IsLoading(); });
    return catalog;
  }
  QStringList Flats() {
    QStringList names;
    for (const auto& row : Catalog().Results()->Rows().Snapshot()) names.append(row->Name());
    return names;
  }
  void WaitForTiles() {
    WaitUntil([&] { return !Catalog().Results()->Map()->IsFlying() && App.Property("map", "isReady").toBool(); });
  }

  PresentedProject App{
      AppOptions{.Plugins = {.OtherPlugins = {UI::PluginAssembly::Of<CorePlugin::PluginRegistar>("Core"),
                                              UI::PluginAssembly::Of<BasePlugin::PluginRegistar>("Base"),
                                              UI::PluginAssembly::Of<CatalogPlugin::PluginRegistar>("Catalogs")}},
                 .Size = {1920, 1080}}};
};

TEST_F(HomesOnAMap, OpenTheirFiltersClearOfTheBars) {
  App.Open();
  App.ShowAt("Find a home.search", {{960, 620}, {1400, 700}});
  const QRectF free = App.Board().GetBounds();
  for (const char* filter : {"Quarter", "Rooms"}) {
    App.Tap(filter);
    App.SavePicture(QString("filter-") + filter);
    const auto panels = FindChildrenImplementing<Framework::UI::ItemLayer>(App.Window().contentItem());
    const auto open = std::ranges::find_if(panels, &Framework::UI::ItemLayer::IsOpen);
    ASSERT_NE(open, panels.end()) << filter;
    EXPECT_TRUE(free.contains((*open)->mapRectToScene((*open)->Panel()))) << filter;
  }
}

TEST_F(HomesOnAMap, LeadToAFlatByFingersAndComeBack) {
  App.Open();
  const UI::BoardItem& item = App.ShowAt("Find a home.search", {{960, 500}, {1400, 700}, 17});
  MapViewModel& map = *Catalog().Results()->Map();
  WaitForTiles();
  App.SavePicture("app-map");

  const QRectF place = item.mapRectToScene(item.boundingRect());
  const double before = map.Camera().ZoomLevel;
  const QQuickItem* streets = App.Find("map");
  const QPointF middle = streets->mapToScene(streets->boundingRect().center()), reach(160, 60);
  App.Press(0, middle - reach);
  App.Press(1, middle + reach);
  App.Slide({{0, middle - reach / 2}, {1, middle + reach / 2}});
  App.Pause(1s);
  App.Lift(0);
  App.Lift(1);
  EXPECT_NEAR(map.Camera().ZoomLevel, before - 1, 0.1);
  EXPECT_EQ(item.mapRectToScene(item.boundingRect()), place) << "the map takes the pinch, and not the item";
  WaitForTiles();

  const QString cluster = Res::Format("Catalog.Results.MapClusterFormatMany", 3);
  App.Tap(cluster);
  App.Tap("Lighthouse Court");
  WaitUntil([&] { return Flats().size() == 5; });

  App.Tap("Price");
  const QPointF least = App.CentreOf("minThumb"), most = App.CentreOf("maxThumb"), way = most - least;
  App.Press(0, least);
  App.Press(1, most);
  App.Slide({{0, least + way * 0.1}, {1, most - way * 0.6}});
  App.Lift(0);
  App.Lift(1);
  WaitUntil([&] { return Flats() == QStringList{"A1", "A5", "A3"}; });
  App.Tap("Price");
  App.Tap(Res::Get("Catalog.Action.Sort"));
  const QStringList flats{"A3", "A5", "A1"};
  WaitUntil([&] { return Flats() == flats; });
  App.SavePicture("app-flats");
  App.Tap("A5");
  WaitUntil([&] { return App.Board().AllItems().size() == 2; });

  App.Open(App.Project.Save());
  EXPECT_EQ(Flats(), flats);
  Server.GoAway();
  App.Tap(Res::Get("Catalog.Back"));
  WaitUntil([&] { return Catalog().Results()->IsMap(); });
  WaitForTiles();
  App.SavePicture("app-map-without-server");
  const QQuickItem& again = *App.Find("map");
  const QPointF point = again.mapToScene(again.boundingRect().center()) - QPointF(55, 55);
  EXPECT_TRUE(ShowsTileAt(App.Picture(), again, *Catalog().Results()->Map(), point));
}

}  // namespace
}  // namespace Ivra::Testing
