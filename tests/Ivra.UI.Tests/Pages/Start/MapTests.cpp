#include "Ivra.UI/Pages/Start/Map/AreaContainerPageViewModel.h"
#include "Ivra.UI/Pages/Start/Map/CategoryContainerPageViewModel.h"
#include "Ivra.UI/Pages/Start/Map/MapUniverseViewModel.h"
#include "StartPageFixture.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::IsEmpty;

const QByteArray square = R"("M0,0 L10,0 L10,10 L0,10 Z")";

/// The start page in the mode `Map`, of documents that say how their universes are shown.
class UniversesMap : public StartPage {
 protected:
  void Display(const QByteArray& configuration) const {
    Documents.Write("_meta.json", R"({"universes": {"display": )" + configuration + "}}");
  }
  void AddUniverse(const QString& name, const QByteArray& data) const { Documents.Write(name + "/_data.json", data); }
  void Start() {
    StartPage::Start(R"("start": {"ui": {"mode": "Map"}})");
    WaitUntil([&] { return Source().HasUniverses(); });
    if (const auto viewer = Viewer<UI::UniverseItemsPageBase>()) WaitUntil([&] { return viewer->IsLoaded(); });
  }

  template <class ViewModel>
  std::shared_ptr<ViewModel> Viewer() const {
    return std::dynamic_pointer_cast<ViewModel>(Page().Viewer().ViewModel);
  }
  QStringList Shown() const {
    QStringList names;
    for (const UI::TileGroup& group : Viewer<UI::UniverseItemsPageBase>()->Universes()->Groups())
      for (const auto& tile : group.Tiles)
        names << tile->property(dynamic_cast<UI::MapUniverseViewModel*>(tile.get()) ? "title" : "name").toString();
    return names;
  }
};

TEST_F(UniversesMap, TheConfigurationChoosesThePage) {
  const QByteArray area = R"({"code": "a", "path": )" + square + "}";
  const QByteArray map = R"("boundingBoxWidth": 10, "boundingBoxHeight": 10)";
  const QByteArray category = R"("categories": {"key": "kind"})";
  const struct {
    const char* Why;
    QByteArray Configuration;
    const char* Page;
  } cases[] = {
      {"there is none", "null", ""},
      {"it is no object", "5", ""},
      {"it has no key", R"({"titleKey": "title", "categories": {"key": ""}})", ""},
      {"a category", "{" + category + "}", "CategoriesPage"},
      {"a map", R"({"areas": {"key": "place", "areaContainer": {)" + map + R"(, "areas": [)" + area + "]}}}",
       "AreaContainerPage"},
      {"both",
       "{" + category + R"(, "AREAS": {"Key": "place", "AreaContainer": {)" + map + R"(, "Areas": [)" + area + "]}}}",
       "AreaContainerPage"},
      {"a map without a size", R"({"areas": {"key": "place", "areaContainer": {"areas": [)" + area + "]}}}", ""},
      {"a map without a readable path",
       R"({"areas": {"key": "place", "areaContainer": {)" + map + R"(, "areas": [{"code": "a", "path": "M0,"}]}}})",
       ""},
      {"both, and the map is no map", "{" + category + R"(, "areas": {"key": "place", "areaContainer": 7}})",
       "CategoriesPage"},
  };
  AddUniverse("Alpha", R"({"kind": "x", "place": "a"})");
  Display("null");
  Start();
  for (const auto& c : cases) {
    Display(c.Configuration);
    WaitFor(Source().RefreshCoreAsync());
    Settle();
    EXPECT_EQ(Page().Viewer().Address.section('/', -1).section('.', 0, 0), c.Page) << c.Why;
    EXPECT_EQ(Page().HasViewer(), *c.Page != 0) << c.Why;
    App->Find(c.Page == std::string("CategoriesPage") ? "x" : "Alpha");
  }
  EXPECT_THAT(App->Troubles(), IsEmpty());
}

TEST_F(UniversesMap, CategoriesHaveTheirPicturesAndLeadToTheirUniverses) {
  Display(R"({"disabledKey": "closed", "categories": {"key": "kind", "scale": 2, "borderColor": "no colour"}})");
  QImage(100, 300, QImage::Format_RGB32).save(Documents.Write("_meta/B_preview.png").ToString());
  Documents.Write("_meta/A_icon.png", "no picture");
  AddUniverse("One", R"({"kind": "B"})");
  AddUniverse("Two", R"({"kind": "a"})");
  AddUniverse("Three", R"({"kind": "A"})");
  AddUniverse("Four", R"({"kind": "B"})");
  AddUniverse("Closed", R"({"kind": "C", "closed": true})");
  AddUniverse("Torn", R"({"kind": )");
  AddUniverse("None", "{}");
  Start();

  const auto page = Viewer<UI::CategoryContainerPageViewModel>();
  std::map<QString, QSizeF> sizes;
  for (const auto& category : page->Categories().Snapshot())
    sizes[category->Name()] = {category->Width(), category->Height()};
  EXPECT_EQ(sizes, (std::map<QString, QSizeF>{{"A", {300, 300}}, {"a", {300, 300}}, {"B", {200, 400}}}));
  EXPECT_TRUE(page->Categories()[2]->HasPreview());
  EXPECT_EQ(App->Find("B")->size(), QSizeF(200, 400));

  Tap("B");
  EXPECT_THAT(Shown(), testing::UnorderedElementsAre("One", "Four"));
  Choose("One", "Delete");
  Tap("Delete");
  WaitUntil([&] { return Shown().size() == 1; });
  Choose("Four", "Delete");
  Tap("Delete");
  WaitUntil([&] { return !page->CanGoBack(); });  // The category went with its last universe.
  EXPECT_EQ(page->Categories().Count(), 2);
  App->Find("a");
}

TEST_F(UniversesMap, BadAreasAndUniversesAreLeftOutAndTheOthersShow) {
  const QByteArray size = R"("boundingBoxWidth": 20, "boundingBoxHeight": 10)";
  Display(R"({"titleKey": "title", "headlineKey": "line",
              "topLeftCorner": {"key": "badge", "color": "no colour"}, "topRightCorner": {"key": "line", "color": "#123456"},
              "areas": {"key": "place", "areaContainer": {)" +
          size + R"(, "offsetX": 10, "header": "All", "areas": [
      {"name": "Whole", "code": "a", "path": )" +
          square + R"(, "areaContainer": {"boundingBoxWidth": 0}},
      {"name": "Torn", "code": "b", "path": "M0,0 L"}, {"name": "Listed", "code": "b", "path": [0, 0]},
      {"name": "Deep", "header": "Below", "code": "c", "path": )" +
          square + R"(, "areaContainer": {)" + size +
          R"(, "selectedColor": "255, 0, 0", "areas": [{"name": "Deeper", "code": "d", "path": )" + square +
          R"(}]}}]}}})");
  AddUniverse("One", R"({"place": "a", "title": "  First\nof <b>all</b> ", "badge": 7, "line": "Soon"})");
  AddUniverse("Two", R"({"place": "b"})");
  AddUniverse("Three", R"({"place": "c"})");
  AddUniverse("Four", R"({"place": "d"})");
  AddUniverse("Five", R"({"place": "D"})");
  Documents.Write("Six/_data.json", "{");
  Start();

  const auto page = Viewer<UI::AreaContainerPageViewModel>();
  EXPECT_THAT(Shown(), testing::UnorderedElementsAre("First of <b>all</b>", "Three", "Four"));
  ASSERT_EQ(page->Areas().Count(), 2);
  EXPECT_EQ(page->Areas()[0]->Outline().Path.boundingRect(), QRectF(10, 0, 10, 10));
  const UI::TileGroup& tiles = page->Universes()->Groups().front();
  const auto first = std::ranges::find_if(
      tiles.Tiles, [](const auto& each) { return each->property("title").toString().startsWith("First"); });
  const auto& tile = dynamic_cast<UI::MapUniverseViewModel&>(**first);
  EXPECT_EQ(tile.Headline(), "Soon");
  EXPECT_EQ(tile.TopLeftCorner().Text, "7");
  EXPECT_EQ(tile.TopLeftCorner().Color, App->Shell().CurrentTheme().BaseColor);
  EXPECT_EQ(tile.TopRightCorner().Color, QColor(0x123456));
  page->Touch(page->Areas()[0].get());  // Its finer map is none, so it is selected.
  EXPECT_THAT(Shown(), ElementsAre("First of <b>all</b>"));
  page->Touch(page->Areas()[1].get());
  EXPECT_EQ(page->HeaderText(), "");
  EXPECT_THAT(Shown(), testing::UnorderedElementsAre("Three", "Four"));
  page->Touch(page->Areas()[0].get());
  EXPECT_EQ(page->Areas()[0]->FilledColor(), QColor(255, 0, 0));
  EXPECT_THAT(Shown(), ElementsAre("Four"));

  for (int steps = 0; steps < 2; ++steps) App->Key(Qt::Key_Left, Qt::AltModifier);
  EXPECT_EQ(page->HeaderText(), "All");
  EXPECT_FALSE(page->CanGoBack());

  page->Touch(page->Areas()[1].get());
  for (const char* name : {"Three", "Four"}) {
    Choose(name, "Delete");
    Tap("Delete");
    WaitUntil([&] { return !App->TryFind(name); });
  }
  EXPECT_FALSE(page->CanGoBack());  // There is nothing left on the finer map.
  EXPECT_THAT(Shown(), ElementsAre("First of <b>all</b>"));
}

TEST_F(UniversesMap, OneThatMatchesNothingSaysSo) {
  Display(R"({"categories": {"key": "kind"}})");
  AddUniverse("One", "{}");
  Start();
  App->Find("There are no universes here yet.");
  EXPECT_THAT(App->Troubles(), IsEmpty());
}

}  // namespace
}  // namespace Ivra::Testing
