#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Sequence/SequencePlugin.h"
#include "Ivra.BasePlugin/Sequence/SequenceViewModel.h"
#include "Ivra.BasePlugin/Sequence/TurningImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/ServedBoard.h"
#include "Support/Project/FakeExportHelper.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using testing::ElementsAre;

/// Notes what leaves as a PDF.
struct FakePdfExporter final : IPdfExporter {
  QStringList Addresses;

  Task<> ConcatInstancesToPdfAsync(ItemInstances, QImage, ExportData, std::shared_ptr<IExportHelper>) override {
    return CompletedTask();
  }
  Task<> ExportWebUriAsync(QUrl address, QImage, ExportData, Theme) override {
    Addresses << address.toString();
    return CompletedTask();
  }
  Task<> ExportWebUriAsync(std::shared_ptr<IItemInstance>, QUrl, ExportData, std::shared_ptr<IExportHelper>,
                           std::optional<int>) override {
    return CompletedTask();
  }
  Task<> ExportLocalWebAsync(std::shared_ptr<IItemInstance>, ExportData, std::shared_ptr<IExportHelper>) override {
    return CompletedTask();
  }
};

struct Sequences : testing::Test {
  Sequences() {
    Board.Project.Register<ImagePlugin>();
    Board.Project.Register<SequencePlugin>();
  }
  void Draw(const QString& path, QColor color = Qt::red, QSize size = {60, 40}) {
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(color);
    Board.Project.Write(path, EncodePng(picture));
  }
  /// As many pictures as colours.
  void DrawLayer(const QString& folder, std::initializer_list<QColor> colors) {
    for (int index = 0; const QColor color : colors) Draw(folder + QString("/view_%1.png").arg(index++), color);
  }
  UI::BoardItem& Open(const QString& path, JsonObject data = {}) {
    UI::BoardItem& item = Board.Show(path, {{640, 400}, {600, 400}}, std::move(data));
    Await(item);
    return item;
  }
  static void Await(const UI::BoardItem& item) {
    WaitUntil([&] { return View(item) && View(item)->IsCurrent(); });
    Settle();
  }
  static SequenceViewModel& Model(const UI::BoardItem& item) {
    return dynamic_cast<SequenceViewModel&>(*item.Instance().ExtensionView());
  }
  static TurningImage* View(const UI::BoardItem& item) {
    return item.Content().View() ? item.Content().View()->findChild<TurningImage*>() : nullptr;
  }
  /// The names of the layer's pictures, in their order.
  std::vector<std::string> Names(const QString& path, int layer = 0) {
    const auto item = Board.Project.Find(path);
    WaitFor(item->EnsurePreparedAsync());
    std::vector<std::string> names;
    for (const PictureSource& picture : item->Extension<SequenceExtension>()->Sequences()[layer].Pictures)
      names.push_back(std::get<std::shared_ptr<IIvraFile>>(picture.Content)->Name().toStdString());
    return names;
  }

  ServedBoard Board;
};

TEST(SequencePages, AreNamedByLayerAndPicture) {
  const struct {
    const char* Id;
    SequencePage Page;
  } cases[] = {{"1_4", {1, 4}}, {"3", {3, 0}}, {"", {0, 0}}, {"a_b", {0, 0}}, {"2_5_9", {2, 5}}, {" 7_ 8", {7, 8}}};
  for (const auto& c : cases) EXPECT_EQ(SequenceHelper::ParsePageId(c.Id), c.Page) << c.Id;
}

TEST_F(Sequences, OrderPicturesByTheirWholeNumberAndLayersTheLastFirst) {
  for (const char* name : {"view_100", "view_002", "cover", "view_20", "view_0"})
    Draw(QString("Tower.sequence/%1.png").arg(name));
  DrawLayer("Ship.sequence/1 Hull.sequence", {Qt::red, Qt::blue});
  DrawLayer("Ship.sequence/2 Sails.sequence", {Qt::green});
  Draw("Ship.sequence/ignored.png");

  EXPECT_THAT(Names("Tower.sequence"),
              ElementsAre("cover.png", "view_0.png", "view_002.png", "view_20.png", "view_100.png"));
  SequenceViewModel& ship = Model(Open("Ship.sequence"));
  EXPECT_EQ(ship.Layers(), QStringList({"Sails", "Hull"}));
  EXPECT_EQ(ship.IndexMaximum(), 0);
}

TEST_F(Sequences, TurnUnderTheFingerAndComeBackToTheSameView) {
  DrawLayer("Ship.sequence/1 Hull.sequence", {Qt::red, Qt::blue, Qt::green, Qt::yellow});
  DrawLayer("Ship.sequence/2 Hull.sequence", {Qt::cyan, Qt::magenta});
  UI::BoardItem& item = Open("Ship.sequence");
  SequenceViewModel& ship = Model(item);
  EXPECT_EQ(item.Instance().CurrentPageId(), "0_0");

  Board.Hands.Drag(Board.Hands.CentreOf("turn") - QPointF(200, 0), {1000, Board.Hands.CentreOf("turn").y()});
  Await(item);
  EXPECT_EQ(item.Instance().CurrentPageId(), "0_1");
  ship.ActivateLayer(1);  // By its place: both have the same name.
  EXPECT_EQ(item.Instance().CurrentPageId(), "1_1");
  ship.Turn(3);
  ship.ActivateLayer(0);  // It has no fourth view.
  EXPECT_EQ(item.Instance().CurrentPageId(), "0_0");
  EXPECT_EQ(ship.Index(), 0);
  ship.ActivateLayer(1);
  ship.Turn(2);
  Await(item);
  Board.Hands.SavePicture("sequence");

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  const auto shown = Board.Project->Workspace().Snapshot().front();
  WaitUntil([&] { return shown->ExtensionView() != nullptr; });
  EXPECT_EQ(dynamic_cast<SequenceViewModel&>(*shown->ExtensionView()).Index(), 2);
}

TEST_F(Sequences, ComeBackToWhatWasLeftOnAFormerFirstPage) {
  DrawLayer("Ship.sequence", {Qt::red, Qt::blue, Qt::green});
  const struct {
    QStringList Used;  // The pages on which something lies.
    const char* Restored;
  } cases[] = {{{"0"}, "0"}, {{"0", "0_0"}, "0_0"}, {{"0_1"}, "0_0"}};
  for (const auto& c : cases) {
    const auto stored = Board.Project.Show("Ship.sequence");
    for (const QString& page : c.Used) stored->Instance()->GetOrCreatePage(page)->Data().SetValue("note", true);
    Board.Project.SaveAndReopen();
    Board.ShowAnew();
    const auto shown = Board.Project->Workspace().Snapshot().front();
    WaitUntil([&] { return shown->ExtensionView() != nullptr; });
    EXPECT_EQ(shown->CurrentPageId(), c.Restored);
    auto& ship = dynamic_cast<SequenceViewModel&>(*shown->ExtensionView());
    ship.Turn(1);
    EXPECT_EQ(shown->CurrentPageId(), "0_1");
    ship.Turn(0);
    EXPECT_EQ(shown->CurrentPageId(), c.Restored);
    Board.Project.Open();
  }
}

TEST_F(Sequences, ShowThePictureNearestToAPageThatIsGoneAndChangeNoIdByBeingOpened) {
  DrawLayer("Ship.sequence", {Qt::red, Qt::blue, Qt::green});
  const struct {
    const char* Stored;
    int Index;
  } cases[] = {{"0_9", 0}, {"7_2", 2}, {"0", 0}};
  for (const auto& c : cases) {
    const auto instance = Board.Project->CreateWorkspaceInstance(Board.Project.Find("Ship.sequence"), {},
                                                                 {.Data = {}, .CurrentPageId = c.Stored});
    WaitFor(instance->PrepareAsync());
    const auto ship = MakeShared<SequenceViewModel>();
    ship->Initialize(instance);
    EXPECT_EQ(ship->Index(), c.Index) << c.Stored;
    EXPECT_EQ(instance->CurrentPageId(), c.Stored);
    ship->Turn(1);
    EXPECT_EQ(instance->CurrentPageId(), "0_1");
    ship->Cleanup();
  }
}

TEST_F(Sequences, ShowHotspotsThatLeadSomewhereOverTheirOwnPicture) {
  DrawLayer("Ship.sequence", {Qt::red, Qt::blue, Qt::green});
  Draw("Alps.png");
  Board.Project.Write("Ship.sequence/_pois.json", R"({"Slides": [
      {"Index": 0, "Width": 60, "Height": 40, "Pois": [
        {"Type": "OpenFile", "Title": "Picture", "Args": "../Alps.png", "X": 10, "Y": 5, "Width": 20, "Height": 10},
        {"Type": "Hyperlink", "Title": "Web", "Args": "https://example.org/a", "X": 40, "Width": 9, "Height": 9},
        {"Type": "OpenFile", "Title": "Inside", "Args": "view_2.png", "Width": 9, "Height": 9},
        {"Type": "OpenFile", "Title": "Gone", "Args": "../Gone.png", "Width": 9, "Height": 9}]},
      {"Index": 1, "Width": 60, "Height": 40, "Pois": [{"Title": "Gone", "Args": "../Alps.png"}]}]})");
  UI::BoardItem& item = Open("Ship.sequence");
  const auto titles = [&] {
    std::vector<std::string> all;
    if (const auto* slide = Model(item).CurrentSlide())
      for (const auto& poi : slide->Pois().Snapshot()) all.push_back(poi->Title().toStdString());
    return all;
  };
  EXPECT_THAT(titles(), ElementsAre("Picture", "Web"));
  WaitUntil([&] { return Board.Hands.TryFind("Picture") != nullptr; });
  Board.Hands.SavePicture("sequence-hotspots");
  Model(item).Turn(1);
  EXPECT_TRUE(titles().empty());
  Model(item).Turn(0);
  Await(item);
  Board.Hands.Tap("Picture");
  Settle();
  WaitUntil([&] { return Board.Project->Workspace().Count() == 2; });
}

TEST_F(Sequences, SayWhatCannotBeShown) {
  Board.Project.Write("Empty.sequence/_meta.json", "{}");
  const auto empty = Board.Project.Show("Empty.sequence");
  EXPECT_EQ(empty->State(), ItemInstanceState::Error);
  EXPECT_EQ(empty->ErrorDescription(), "This sequence has no pictures.");

  DrawLayer("Ship.sequence", {Qt::red, Qt::blue, Qt::green});
  Board.Project.Write("Ship.sequence/view_1.png", "no picture");
  Board.Project.Open();
  Board.ShowAnew();
  UI::BoardItem& item = Open("Ship.sequence");
  EXPECT_FALSE(View(item)->HasFailed());
  Model(item).Turn(1);
  Await(item);
  EXPECT_TRUE(View(item)->HasFailed());
  Model(item).Turn(2);
  EXPECT_TRUE(View(item)->HasFailed()) << "until there is another picture to show";
  Await(item);
  EXPECT_FALSE(View(item)->HasFailed());
}

TEST_F(Sequences, LeaveAsAPdfOnlyWhereTheyHaveAnAddress) {
  DrawLayer("Ship.sequence", {Qt::red, Qt::blue});
  Board.Project.Write("Ship.sequence/_meta.json", R"({"publicWebUrlDataKey": "address"})");
  const auto pdf = std::make_shared<FakePdfExporter>();
  Ioc::Instance().Register<IPdfExporter>([pdf] { return pdf; });
  const auto instance = Board.Project.Show("Ship.sequence")->Instance();
  SequencePlugin plugin;
  const auto output = std::make_shared<MemoryStream>();
  const auto leave = [&] {
    WaitFor(plugin.ExportInstanceAsync({.Stream = output}, instance, std::make_shared<FakeExportHelper>()));
  };
  EXPECT_EQ(plugin.GetInstanceExportExtension(*instance), "jpg");
  leave();
  EXPECT_TRUE(output->Bytes().startsWith("\xff\xd8"));

  instance->Data().SetValue("address", QString("https://example.org/ship"));
  EXPECT_EQ(plugin.GetInstanceExportExtension(*instance), "pdf");
  leave();
  EXPECT_EQ(pdf->Addresses, QStringList("https://example.org/ship"));
  EXPECT_EQ(plugin.GetInstanceAspectRatio({instance, "9_9"}), 1.5);
  EXPECT_EQ(plugin.GetInstanceAspectRatio({instance, "0_1"}), 1.5) << "it was never measured";
}

TEST(TurningImages, ShowTheNewestThatIsReadyAndNeverAnOlderOne) {
  WindowDriver hands({400, 300});
  auto* const image =
      qobject_cast<TurningImage*>(hands.ShowQml("import Ivra.BasePlugin\nTurningImage { width: 400; height: 300 }"));
  ASSERT_TRUE(image);
  std::vector<PictureSource> pictures;
  for (int index = 0; index < 40; ++index) {
    QImage picture(800, 600, QImage::Format_RGB32);
    picture.fill(QColor::fromHsv(index * 9, 255, 255));
    pictures.emplace_back(EncodeJpeg(picture));
  }
  std::vector<qsizetype> shown;
  QObject::connect(image, &TurningImage::shownChanged, image, [&] {
    const auto place = std::ranges::find(pictures, image->Shown()) - pictures.begin();
    if (place < std::ssize(pictures) && (shown.empty() || shown.back() != place)) shown.push_back(place);
  });
  for (const PictureSource& picture : pictures) {
    image->setProperty("source", QVariant::fromValue(picture));
    WaitFor(Delay(4ms));
  }
  WaitUntil([&] { return image->IsCurrent(); });
  EXPECT_TRUE(std::ranges::is_sorted(shown));
  EXPECT_GT(shown.size(), 3) << "It has to turn while the finger moves.";
  EXPECT_EQ(shown.back(), 39);

  // Back to what is still shown, while its successor decodes.
  image->setProperty("source", QVariant::fromValue(pictures[5]));
  image->setProperty("source", QVariant::fromValue(pictures[39]));
  Settle();
  EXPECT_EQ(image->Shown(), pictures[39]);
}

}  // namespace
}  // namespace Ivra::Testing
