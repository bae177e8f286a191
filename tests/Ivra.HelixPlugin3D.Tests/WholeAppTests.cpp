#include <gtest/gtest.h>

#include <filesystem>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"
#include "Ivra.HelixPlugin3D/PluginRegistar.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::Testing {
namespace {

class Lighthouse : public testing::Test {
 protected:
  void Start() {
    App.reset();
    App.emplace(
        AppOptions{.Plugins = {.OtherPlugins = {UI::PluginAssembly::Of<HelixPlugin3D::PluginRegistar>("3D scenes")}},
                   .Size = {1920, 1080}});
  }

  UI::BoardItem& Item() {
    WaitUntil([&] {
      const auto items = App->Board().AllItems();
      return items.size() == 1 && items[0]->Content().View() && items[0]->Content().View()->IsInitialized();
    });
    return *App->Board().AllItems()[0];
  }
  /// As an export has it: without buttons.
  QImage Picture() {
    return WaitFor(Resolve<IRenderService>()->RenderPageAsync(Item().Instance().CurrentPage(), {.MaxSize = 600}));
  }
  void Tap(const QString& name) {
    App->Tap(name);
    Settle();
  }

  std::optional<PresentedProject> App;
};

/// How much two pictures differ, as a mean over all pixels and colours from 0 to 255.
double Difference(const QImage& a, const QImage& b) {
  EXPECT_EQ(a.size(), b.size());
  if (a.size() != b.size()) return 255;
  double sum = 0;
  for (int y = 0; y < a.height(); ++y)
    for (int x = 0; x < a.width(); ++x) {
      const QColor one = a.pixelColor(x, y), other = b.pixelColor(x, y);
      sum += std::abs(one.red() - other.red()) + std::abs(one.green() - other.green()) +
             std::abs(one.blue() - other.blue());
    }
  return sum / 3 / a.width() / a.height();
}

TEST_F(Lighthouse, IsLookedAtWithFingersAndComesBackAsItWas) {
  Start();
  const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Showroom";
  std::filesystem::copy((samples / "Lighthouse.obj").ToString().toStdString(),
                        (App->Project.Folder() / "Lighthouse.obj").ToString().toStdString(),
                        std::filesystem::copy_options::recursive);
  Resolve<ISettings>()->Set(Settings::Workspace::EnableItemRotation, true);
  App->Open();
  Tap("Lighthouse");
  const auto middle = [&] { return Item().mapToScene(Item().boundingRect().center()); };
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  const QPointF start = middle();
  const auto hands = [&](double angle) {
    const QPointF place = start + QPointF(angle, 0), reach = QTransform().rotate(angle).map(QPointF(120, 0));
    return std::map<int, QPointF>{{0, place - reach}, {1, place + reach}};
  };
  for (const auto& [finger, point] : hands(0)) App->Press(finger, point);
  for (int angle = 5; angle <= 90; angle += 5) App->Move(hands(angle));
  App->Pause(1s);
  App->Lift(0);
  App->Lift(1);
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  EXPECT_NEAR(Item().Geometry().Angle, 90, 2);
  const QImage first = Picture();

  Tap(Res::Get("3D.Navigation.Start"));
  const QPointF place = middle();
  App->Drag(place, place + QPointF(-30, 160));
  EXPECT_EQ(middle(), place);
  const QImage orbited = Picture();
  EXPECT_GT(Difference(first, orbited), 2);

  App->Press(0, place + QPointF(0, -60));
  App->Press(1, place + QPointF(0, 60));
  App->Slide({{0, place + QPointF(20, -80)}, {1, place + QPointF(20, 80)}});
  App->Lift(0);
  App->Lift(1);
  WaitUntil([&] { return !Item().IsManipulatedOrAnimated(); });
  EXPECT_GT((middle() - place).manhattanLength(), 10);
  EXPECT_LT(Difference(orbited, Picture()), 1.5) << "a pinch moves the item, and not the camera";
  App->Drag(middle(), middle() + QPointF(20, 60));
  EXPECT_GT(Difference(orbited, Picture()), 2) << "the next finger turns the model again";

  Tap(Res::Format("3D.Object.Focus", "Lantern"));
  Tap(Res::Format("3D.Object.Hide", "Rock"));
  Tap(Res::Get("3D.Navigation.Stop"));
  const auto& model = dynamic_cast<HelixPlugin3D::Obj3DViewModel&>(*Item().Instance().ExtensionView());
  WaitUntil([&] { return !model.IsGliding(); });
  App->SavePicture("lighthouse-used");
  const QImage last = Picture();

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  Item();
  EXPECT_FALSE(App->Project->ModifiedSinceLastSave());
  EXPECT_TRUE(App->TryFind(Res::Get("3D.Navigation.Start"))) << "navigation is off";
  EXPECT_LT(Difference(last, Picture()), 0.5);
  App->SavePicture("lighthouse-again");
}

}  // namespace
}  // namespace Ivra::Testing
