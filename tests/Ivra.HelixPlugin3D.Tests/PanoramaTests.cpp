/*
 * Shows a small krpano tour on a board and walks through it with taps, drags and direct calls,
 * then checks the colour in the window, the current page and the camera. Red and green stand for
 * one scene each, so a single pixel tells which is seen. A change of scene needs both the board's
 * clock, which the test moves by hand, and real time, for which the helpers wait. Some tests also
 * save and reopen the project, to see that a panorama returns as it was and leaves the project
 * unmodified.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::HelixPlugin3D {
namespace {

using Testing::WaitUntil;

/// Of one colour.
QByteArray Plain(QColor color, QSize size = {64, 32}) {
  QImage picture(size, QImage::Format_RGB32);
  picture.fill(color);
  return EncodePng(picture);
}

class Panoramas : public testing::Test {
 protected:
  Panoramas() {
    Board.Project.Register<PanoramaPlugin>();
    Board.Project.Register<BasePlugin::ImagePlugin>();
  }

  UI::BoardItem& Show(const QString& path, JsonObject data = {}) {
    UI::BoardItem& item = Board.Show(path, {{640, 400}, {960, 540}}, std::move(data));
    WaitUntil([&] { return IsShown(item); });
    return item;
  }
  static bool IsShown(UI::BoardItem& item) { return item.Content().View() && item.Content().View()->IsInitialized(); }
  static PanoramaViewModel& ModelOf(UI::BoardItem& item) {
    return dynamic_cast<PanoramaViewModel&>(*item.Instance().ExtensionView());
  }
  /// Waits until that colour is seen in the middle of the window: scenes fade in real time.
  void ExpectSeen(QColor color) const {
    WaitUntil([&] { return Board.Hands.Picture().pixelColor(640, 330) == color; });
  }

  Testing::ServedBoard Board;
};

// The link "red" has to find the scene "Red". The scene "bare" has no title, and its cylinder
// leads to a notice instead of a picture.
constexpr auto tour = R"(<krpano>
  <scene name="Red" title="Red place"><image><sphere url="red.png"/></image>
    <hotspot name="on" ath="10" atv="10" linkedscene="green"/>
    <hotspot name="torn" ath="-20" atv="10" linkedscene="torn"/>
    <hotspot name="bare" ath="-40" atv="10" linkedscene="bare"/></scene>
  <scene name="green" title="Green place"><image><cube url="green_%s.png"/></image>
    <hotspot name="home" ath="10" atv="10" linkedscene="red"/></scene>
  <scene name="torn" title="Torn place"><image><sphere url="torn.png"/></image></scene>
  <scene name="bare"><image><cylinder url="red.png"/></image>
    <hotspot name="home" ath="10" atv="10" linkedscene="red"/></scene></krpano>)";

class Walks : public Panoramas {
 protected:
  Walks() {
    Board.Project.Write("Tour.panorama/tour.xml", tour);
    Board.Project.Write("Tour.panorama/red.png", Plain(Qt::red));
    // Not an image at all, so this scene exists in the tour but fails when it loads.
    Board.Project.Write("Tour.panorama/torn.png", "no picture");
    // "d" is left out: the cube has to show with five of its six faces.
    for (const char* face : {"f", "b", "l", "r", "u"})
      Board.Project.Write(QString("Tour.panorama/green_%1.png").arg(face), Plain(Qt::green, {32, 32}));
  }

  /// Ends once the scene is there, or the one before it again.
  void Follow(UI::BoardItem& item, const QString& hotspot) {
    Board.Hands.Tap(hotspot);
    // The clock moves only after the tap, so that a delay which the tap starts can run out.
    Board.Clock.Advance(300ms);
    WaitUntil([&] { return !ModelOf(item).IsSceneHidden(); });
  }
};

TEST_F(Walks, LeadFromSceneToSceneAndComeBackAsTheyWere) {
  UI::BoardItem& item = Show("Tour.panorama");
  ExpectSeen(Qt::red);
  EXPECT_FALSE(Board.Hands.TryFind("Green place")) << "hotspots show only while somebody looks around";
  Board.Hands.Tap(Res::Get("3D.Panorama.Start"));
  // 40 to the right and 30 down turn the view to the left and up. The next scene has to take this
  // direction over, as the checks of its camera show.
  Board.Hands.Drag({500, 300}, {540, 330});
  Follow(item, "Green place");
  ExpectSeen(Qt::green);
  EXPECT_EQ(item.Instance().CurrentPageId(), "green");
  const PerspectiveCamera last = ModelOf(item).Scene().Camera;
  EXPECT_LT(last.LookDirection.x(), -0.05) << "dragged to the right, it looks to the left";
  EXPECT_GT(last.LookDirection.z(), 0.05);

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  WaitUntil([&] { return !Board->AllItems().empty() && IsShown(*Board->AllItems().front()); });
  UI::BoardItem& again = *Board->AllItems().front();
  Board.Rest();
  ExpectSeen(Qt::green);
  EXPECT_EQ(ModelOf(again).Scene().Camera, last);
  EXPECT_FALSE(ModelOf(again).Navigation()->IsEnabled());
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

TEST_F(Walks, BearBrokenScenes) {
  UI::BoardItem& item = Show("Tour.panorama");
  Board.Hands.Tap(Res::Get("3D.Panorama.Start"));
  Follow(item, "Torn place");
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("3D.Panorama.SceneFailed")));
  ExpectSeen(Qt::red);  // The old scene comes back.
  EXPECT_EQ(item.Instance().CurrentPageId(), "Red");

  // The scene has no title, so its hotspot is found by the general label.
  Follow(item, Res::Get("3D.Panorama.Hotspot"));
  EXPECT_EQ(item.Instance().CurrentPageId(), "bare") << "a scene without a title can be reached";
  // Maps both places to the window's scene, since items under different parents do not share
  // coordinates.
  const auto place = [&](const QString& name) {
    const QQuickItem& shown = *Board.Hands.Find(name);
    return shown.mapRectToScene(shown.boundingRect());
  };
  EXPECT_FALSE(place(Res::Get("3D.Panorama.NoPicture")).intersects(place("Red place")));
  Board.Hands.SavePicture("panorama-bare");
  Follow(item, "Red place");
  ExpectSeen(Qt::red);  // Its hotspots still lead on.
}

TEST_F(Walks, LeaveWithTheAddressThatTheProjectKnows) {
  const IItemInstance& instance = *Show("Tour.panorama").Instance().Instance();
  // The metadata holds only the name of a key. The extension is "pdf" once the project's data has
  // a value under that key, and "jpg" until then.
  instance.Item()->Metadata().SetValue("publicWebUrlDataKey", "tour.address");
  const PanoramaPlugin plugin;
  EXPECT_EQ(plugin.GetInstanceExportExtension(instance), "jpg");
  Board.Project->Data().SetValue("tour.address", "https://example.com/tour");
  EXPECT_EQ(plugin.GetInstanceExportExtension(instance), "pdf");
}

TEST_F(Walks, GoWhereTheLastTapLeads) {
  UI::BoardItem& item = Show("Tour.panorama");
  // All three come before the clock moves. "GREEN" replaces "torn" in spite of its capitals, and
  // the unknown "nowhere" leaves that choice alone, so no message about the broken scene may
  // remain.
  ModelOf(item).ChangeScene("torn");
  ModelOf(item).ChangeScene("GREEN");
  ModelOf(item).ChangeScene("nowhere");
  Board.Clock.Advance(300ms);
  WaitUntil([&] { return !ModelOf(item).IsSceneHidden(); });
  ExpectSeen(Qt::green);
  EXPECT_EQ(ModelOf(item).Message(), "");
}

TEST_F(Walks, AreNotConfusedByAPageThatIsTurnedBeforeTheFirstSceneIsThere) {
  for (const char* page : {"green", "torn"}) {
    const auto instance = Board.Project.Show("Tour.panorama");
    Board.Get();
    WaitUntil([&] { return instance->ExtensionView() != nullptr; });
    // Turns the page once the model exists, without waiting for a scene. Unlike a failed tap later
    // on, a failed first scene has no earlier one to return to, so the page stays "torn" and
    // Failure is not empty.
    instance->ChangeCurrentPage(page);
    Board.Clock.Advance(300ms);
    UI::BoardItem& item = Board.ItemOf(*instance);
    WaitUntil([&] { return IsShown(item); });
    EXPECT_EQ(instance->CurrentPageId(), page);
    EXPECT_EQ(ModelOf(item).Scene().Camera.FieldOfView, 78);
    EXPECT_EQ(ModelOf(item).Failure().isEmpty(), QString("green") == page);
  }
}

TEST_F(Walks, BeginWhereTheUniverseSaysAndIgnoreASlantedHorizon) {
  Board.Project.Write("Tour.panorama/_meta.json", R"({"panorama": {"startingScene": "Green"}})");
  // A stored camera is kept if its up vector is exactly vertical, even upside down, and it looks
  // somewhere. A Y of 0.1 in the up vector, or a look of zero length, drops it, and x is then not
  // 1.
  const struct {
    const char *Look, *Up;
    bool IsKept;
  } cases[] = {{R"({"X":1,"Y":0,"Z":0})", R"({"X":0,"Y":0,"Z":1})", true},
               {R"({"X":1,"Y":0,"Z":0})", R"({"X":0,"Y":0,"Z":-1})", true},
               {R"({"X":1,"Y":0,"Z":0})", R"({"X":0,"Y":0.1,"Z":1})", false},
               {R"({"X":0,"Y":0,"Z":0})", R"({"X":0,"Y":0,"Z":1})", false}};
  for (const auto& c : cases) {
    UI::BoardItem& item = Show("Tour.panorama", {{"camera.LookDirection", c.Look}, {"camera.UpDirection", c.Up}});
    ExpectSeen(Qt::green);
    EXPECT_EQ(ModelOf(item).Scene().Camera.LookDirection.x() == 1, c.IsKept) << c.Look << c.Up;
  }
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  WaitUntil([&] { return std::ranges::all_of(Board->AllItems(), [](auto* item) { return IsShown(*item); }); });
  // Each turn of the loop left its item on the board, so all four must come back.
  EXPECT_EQ(Board->AllItems().size(), std::size(cases));
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
