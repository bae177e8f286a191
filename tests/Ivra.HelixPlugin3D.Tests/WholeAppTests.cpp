/*
 * Runs the whole program with its plugins on sample scenes and judges them mostly by rendered
 * pictures. SampleScenes starts the program, copies samples into its universe and offers waiting
 * access to the first item, its middle and its picture. Start comes first, then Copy, then Open; a
 * second Start followed by Open with the saved project plays a restart. Difference turns two
 * pictures into one number, whose limits tell a turned view from an unchanged one.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"
#include "Ivra.HelixPlugin3D/PluginRegistar.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::Testing {
namespace {

/// The program with 3D scenes, and some of the samples in its universe.
class SampleScenes : public testing::Test {
 protected:
  void Start() {
    // With the reset, the old program is gone before the options of the new one are built; emplace
    // alone would evaluate its arguments first. Tests call Start a second time to play a restart.
    App.reset();
    App.emplace(
        AppOptions{.Plugins = {.OtherPlugins = {UI::PluginAssembly::Of<HelixPlugin3D::PluginRegistar>("3D scenes"),
                                                UI::PluginAssembly::Of<BasePlugin::PluginRegistar>("Base"),
                                                UI::PluginAssembly::Of<UI::Items::PluginRegistar>("Items")}},
                   .Size = {1920, 1080}});
  }
  // Works for a single file as well as for a folder with its content. It needs a started App for
  // the target folder, and std::filesystem::copy throws if the sample is missing.
  void Copy(const QString& sample) {
    const FilePath samples =
        FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Showroom/Explore";
    std::filesystem::copy((samples / sample).ToString().toStdString(),
                          (App->Project.Folder() / sample).ToString().toStdString(),
                          std::filesystem::copy_options::recursive);
  }

  /// The first item, once all of it is shown.
  UI::BoardItem& Item() {
    // The order of the conditions guards the dereferences: first an item, then its view, then
    // whether that is ready. It runs at each call, so a bare Item() also serves as a wait after a
    // reopen.
    WaitUntil([&] {
      const auto items = App->Board().AllItems();
      return !items.empty() && items[0]->Content().View() && items[0]->Content().View()->IsInitialized();
    });
    return *App->Board().AllItems()[0];
  }
  // In scene coordinates, so it also holds for a turned item and can be used directly as a place
  // for fingers.
  QPointF Middle() { return Item().mapToScene(Item().boundingRect().center()); }
  /// As an export has it: without buttons.
  QImage Picture() {
    return WaitFor(Resolve<IRenderService>()->RenderPageAsync(Item().Instance().CurrentPage(), {.MaxSize = 600}));
  }
  void Tap(const QString& name) {
    App->Tap(name);
    Settle();
  }

  // Optional, so that a test can end the program and start another one within its own body.
  std::optional<PresentedProject> App;
};

/// How much two pictures differ, as a mean over all pixels and colours from 0 to 255.
double Difference(const QImage& a, const QImage& b) {
  EXPECT_EQ(a.size(), b.size());
  // Pictures of different size get the largest possible difference, as they cannot be compared by
  // pixel.
  if (a.size() != b.size()) return 255;
  double sum = 0;
  for (int y = 0; y < a.height(); ++y)
    for (int x = 0; x < a.width(); ++x) {
      const QColor one = a.pixelColor(x, y), other = b.pixelColor(x, y);
      sum += std::abs(one.red() - other.red()) + std::abs(one.green() - other.green()) +
             std::abs(one.blue() - other.blue());
    }
  // Three colours are summed for each pixel, hence the division by 3: a single red value off by 30
  // in a picture of two pixels gives 30 / 3 / 2 = 5. Two empty pictures give NaN, which satisfies
  // neither EXPECT_GT nor EXPECT_LT.
  return sum / 3 / a.width() / a.height();
}

TEST_F(SampleScenes, TheLighthouseIsLookedAtWithFingersAndComesBackAsItWas) {
  Start();
  Copy("Lighthouse.obj");
  Resolve<ISettings>()->Set(Settings::Workspace::EnableItemRotation, true);
  App->Open();
  Tap("Lighthouse");
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  const QPointF start = Middle();
  // Two fingers 120 pixels to either side of a centre that moves right by one pixel per degree, so
  // the item is turned and shifted at once. At 90 they are above and below a point 90 pixels right
  // of the start.
  const auto hands = [&](double angle) {
    const QPointF place = start + QPointF(angle, 0), reach = QTransform().rotate(angle).map(QPointF(120, 0));
    return std::map<int, QPointF>{{0, place - reach}, {1, place + reach}};
  };
  for (const auto& [finger, point] : hands(0)) App->Press(finger, point);
  for (int angle = 5; angle <= 90; angle += 5) App->Move(hands(angle));
  // The fingers rest before they lift, so the item is not thrown and its angle stays where they
  // left it.
  App->Pause(1s);
  App->Lift(0);
  App->Lift(1);
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  EXPECT_NEAR(Item().Geometry().Angle, 90, 2);
  const QImage first = Picture();

  Tap(Res::Get("3D.Navigation.Start"));
  const QPointF place = Middle();
  // For the item turned by 90 degrees this is 160 to its right and 30 down, an orbit and not a
  // tilt.
  App->Drag(place, place + QPointF(-30, 160));
  EXPECT_EQ(Middle(), place);
  const QImage orbited = Picture();
  EXPECT_GT(Difference(first, orbited), 2);

  App->Press(0, place + QPointF(0, -60));
  App->Press(1, place + QPointF(0, 60));
  // The distance grows from 120 to 160 pixels while both fingers go 20 to the right. The item thus
  // grows by a third and moves, but its page, rendered at a fixed maximum size, has to look the
  // same.
  App->Slide({{0, place + QPointF(20, -80)}, {1, place + QPointF(20, 80)}});
  App->Lift(0);
  App->Lift(1);
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  EXPECT_GT((Middle() - place).manhattanLength(), 10);
  EXPECT_LT(Difference(orbited, Picture()), 1.5) << "a pinch moves the item, and not the camera";
  App->Drag(Middle(), Middle() + QPointF(20, 60));
  EXPECT_GT(Difference(orbited, Picture()), 2) << "the next finger turns the model again";

  Tap(Res::Format("3D.Object.Focus", "Lantern"));
  Tap(Res::Format("3D.Object.Hide", "Rock"));
  Tap(Res::Get("3D.Navigation.Stop"));
  const auto& model = dynamic_cast<HelixPlugin3D::Obj3DViewModel&>(*Item().Instance().ExtensionView());
  // The focus sends the camera gliding; a picture taken on the way could not match the one after
  // the restart.
  WaitUntil([&] { return !model.IsGliding(); });
  App->SavePicture("lighthouse-used");
  const QImage last = Picture();

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  // Called for its wait: only after the item is fully shown does an unmodified project prove that
  // loading changes nothing.
  Item();
  EXPECT_FALSE(App->Project->ModifiedSinceLastSave());
  EXPECT_TRUE(App->TryFind(Res::Get("3D.Navigation.Start"))) << "navigation is off";
  EXPECT_LT(Difference(last, Picture()), 0.5);
  App->SavePicture("lighthouse-again");
}

TEST_F(SampleScenes, TheLodgeIsWalkedThroughAndComesBackAsItWas) {
  Start();
  Copy("Lodge.panorama");
  Copy("Glacier.jpg");
  App->Open();
  Tap("Lodge");
  const auto rest = [&](UI::BoardItem& item) { WaitUntil([&] { return !item.IsManipulatedOrAnimated(); }); };
  const auto panorama = [&]() -> auto& {
    return dynamic_cast<HelixPlugin3D::PanoramaViewModel&>(*Item().Instance().ExtensionView());
  };
  /// Turns it until that hotspot is in view, well inside.
  const auto lookFor = [&](const QString& hotspot) {
    // The button may not exist while the hotspot is out of view, so it is looked for before its
    // place is asked. Only the horizontal distance counts, as the drags go sideways.
    const auto isNear = [&] {
      return App->TryFind(hotspot) && std::abs(App->CentreOf(hotspot).x() - Middle().x()) < 200;
    };
    // At most 40 drags of 100 pixels, so a hotspot that never comes near cannot keep the test
    // here.
    for (int i = 0; i < 40 && !isNear(); ++i) {
      App->Drag(Middle() + QPointF(100, -40), Middle() + QPointF(0, -40));
      // Ends when two pictures taken 150 ms apart are equal. std::exchange hands out the previous
      // picture while it stores the new one; the first round compares with an empty picture and
      // therefore never ends the wait.
      WaitUntil([&, seen = QImage()]() mutable {  // It glides on for a moment, and the hotspots with it.
        WaitFor(Delay(150ms));
        const QImage now = Picture();
        return std::exchange(seen, now) == now;
      });
    }
    WaitUntil([&] { return App->Find(hotspot)->isEnabled(); });  // Not while its scene fades in.
  };
  rest(Item());
  Tap(Res::Get("3D.Panorama.Start"));
  lookFor("The hall");
  App->SavePicture("lodge-terrace");
  Tap("The hall");
  // The page changes before the new scene is visible, so both are awaited.
  WaitUntil([&] { return Item().Instance().CurrentPageId() == "hall" && !panorama().IsSceneHidden(); });

  lookFor("The glacier");
  App->SavePicture("lodge-hall");
  Tap("The glacier");
  // This hotspot opens a second item on the board instead of another page of the panorama.
  WaitUntil([&] { return App->Board().AllItems().size() == 2; });
  UI::BoardItem& photo = *App->Board().AllItems()[1];
  EXPECT_EQ(photo.Instance().Item()->Name(), "Glacier");
  rest(photo);
  photo.Instance().RequestClose();

  const auto notes = App->Project->GetOrCreatePluginItem<UI::Items::NoteExtension>(UI::Items::NotePlugin::Id);
  UI::BoardItem& note =
      App->ItemOf(*App->Project.App().ShowNewItemInstance(notes, {}, {{"board.position", "0.8x0.3:200x200:0.1:0"}}));
  rest(note);
  // Let go above the panorama, the note attaches itself to it. The aim is a little left of the
  // middle, where the export is later checked for a bright spot.
  App->Drag(note.mapToScene(note.boundingRect().center()), Middle() - QPointF(150, 20));
  WaitUntil([&] { return Item().StickedItems().size() == 1; });
  App->SavePicture("lodge-note");
  Tap(Res::Get("3D.Panorama.Stop"));
  // A copy, because the panorama it comes from does not outlive the restart.
  const HelixPlugin3D::PerspectiveCamera camera = panorama().Scene().Camera;
  const QImage last = Picture();

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  EXPECT_EQ(Item().Instance().CurrentPageId(), "hall");
  EXPECT_EQ(panorama().Scene().Camera, camera);
  EXPECT_EQ(Item().StickedItems().size(), 1);
  EXPECT_LT(Difference(last, Picture()), 1);
  EXPECT_FALSE(App->Project->ModifiedSinceLastSave());
  App->SavePicture("lodge-again");

  // It leaves with its note, from the board and from the history.
  const std::shared_ptr<IItemInstance> stored = Item().Instance().Instance();
  const auto exported = [&] {
    return WaitFor(Resolve<IRenderService>()->RenderPageAsync(
        stored->CurrentPage(), {.MaxSize = 1600, .ClipToPage = true, .IncludeAttachedItems = true}));
  };
  const QImage shown = exported();
  Item().Instance().RequestClose();
  // Only the panorama was closed. An empty board therefore means that the attached note went with
  // it.
  WaitUntil([&] { return App->Board().AllItems().empty(); });
  const QImage unseen = exported();
  // The picture is written only if the environment names a folder for it.
  if (const QString folder = qEnvironmentVariable("IVRA_PICTURES"); !folder.isEmpty())
    unseen.save(folder + "/lodge-export.png");
  for (const QImage& picture : {shown, unseen}) {
    EXPECT_EQ(picture.width(), 1600);
    EXPECT_GT(picture.pixelColor(400, 390).lightness(), 200) << "the note";
    EXPECT_LT(picture.pixelColor(1500, 450).lightness(), 150) << "the hall";
  }
  EXPECT_LT(Difference(shown, unseen), 3);
}

TEST_F(SampleScenes, AFilmIsLookedAroundInWhetherItPlaysOrNot) {
  Start();
  Copy("Morning flight.panorama");
  App->Open();
  Tap("Morning flight");
  const auto& film = *dynamic_cast<HelixPlugin3D::PanoramaViewModel&>(*Item().Instance().ExtensionView()).Film();
  // A first frame is needed before pictures can be compared, and the item has to rest before its
  // middle is taken.
  WaitUntil([&] {
    return film.IsPlaying() && !film.Control()->Frames()->Newest().isNull() && !Item().IsManipulatedOrAnimated();
  });
  EXPECT_NEAR(Item().Geometry().Size.width() / Item().Geometry().Size.height(), 2, 0.01);
  const QPointF place = Middle();
  // The handler passed along does nothing, so a change of the check mark or of the film is not its
  // doing.
  const auto video360 = [&] { Item().Instance().EnsureAction("video360", [](const auto&) {})->Invoke(); };
  const auto isChecked = [&] { return Item().Instance().EnsureAction("video360", [](const auto&) {})->IsChecked(); };
  video360();
  WaitUntil(isChecked);
  // Scaled to a fixed size, so that Difference gets equal sizes and few pixels.
  const auto picture = [&] { return film.Control()->Frames()->Newest().scaled(200, 100); };
  const auto turn = [&] {
    const QImage before = picture();
    App->Drag(place - QPointF(120, 20), place + QPointF(120, 20));
    WaitUntil([&] { return Difference(before, picture()) > 5; });
  };
  turn();
  App->SavePicture("film-playing");
  film.Control()->Playback().Pause();
  Settle();
  // With playback paused no later film frame can explain the difference, so the turn must redraw
  // the frame that stands.
  turn();
  EXPECT_EQ(Middle(), place);
  App->SavePicture("film-paused");
  video360();
  WaitUntil([&] { return !isChecked(); });
  App->Drag(place, place + QPointF(40, -40));
  EXPECT_NE(Middle(), place) << "a finger moves the item again";

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  Item();
  // Looking around was switched off before the save and has to be off after the restart.
  EXPECT_FALSE(isChecked());
}

}  // namespace
}  // namespace Ivra::Testing
