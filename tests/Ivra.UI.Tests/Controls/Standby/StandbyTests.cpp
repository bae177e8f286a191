#include <gmock/gmock.h>
#include <QGuiApplication>
#include <QInputMethod>

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Sdk/Items/IMediaView.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Support/App/PresentedProject.h"
#include "Support/Clips.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

class Standby : public testing::Test {
 protected:
  /// The clock stands still from then on.
  UI::StandbyViewModel& Open(double minutes = 10) {
    App.Project.Write("_meta.json", "{}");
    App.Open();
    Time.emplace();
    App.Page().Standby()->SetStandbyAfterDuration(minutes);
    return *App.Page().Standby();
  }
  void AddFilm(const QString& name, bool isWhole = true) {
    App.Project.Write("_standby/" + name, isWhole ? Film() : QByteArray("rubbish"));
  }
  static QByteArray Film() { return MakeClip("mp4", "-f lavfi -i color=red:s=160x90:d=0.3 -pix_fmt yuv420p"); }
  bool IsProjectOpen() {
    Settle();
    return App.Page<UI::ProjectPageViewModel>() && App.Project.App().CurrentProject();
  }

  PresentedProject App{{.Plugins = {.OtherPlugins = {UI::PluginAssembly::Of<BasePlugin::PluginRegistar>("Base")}}}};
  std::optional<ManualClock> Time;
};

TEST_F(Standby, WithNothingToPlayResetsTheProjectOnceNobodyHasTouchedItForLongEnough) {
  Open();
  Time->Advance(9min);
  for (const QPointF point : {QPointF(600, 300), QPointF(610, 300)})
    App.MouseMove(point);  // Qt drops a move to where the mouse was.
  Time->Advance(9min);
  EXPECT_TRUE(IsProjectOpen());
  QEnterEvent enter({610, 300}, {610, 300}, {610, 300});  // Another program's notice has closed above the mouse.
  QCoreApplication::sendEvent(&App.Window(), &enter);
  Time->Advance(1min);
  Time.reset();
  App.WaitForPage<UI::StartPageViewModel>();
}

TEST_F(Standby, NeverComesWithoutAnIntervalOrWhileSomethingIsUnderWay) {
  UI::StandbyViewModel& standby = Open(5);
  int resets = 0;
  const Subscription counting = standby.ResetRequested.Subscribe([&] { ++resets; });
  {
    const Subscription cover = Resolve<IDialogService>()->OnLoading("Busy");
    Time->Advance(20min);
    const Subscription othersGoOn = Resolve<UI::DialogService>()->LetPeopleGoOnBeside("Saving");
    const Subscription card =
        Resolve<IDialogService>()->OnProgressLoading(std::make_shared<UIProgressInfo>(), "Saving");
    Time->Advance(20min);
  }
  standby.SetStandbyAfterDuration(-1);
  App.MouseMove({600, 300});
  Time->Advance(20min);
  EXPECT_EQ(resets, 0);
}

TEST_F(Standby, ComesAlthoughAFilmLoopsAndSilencesIt) {
  AddFilm("a.mp4");
  App.Project.Write("Waves.mp4", Film());
  App.Project.Write("Waves_meta.json", R"({"table": {"showonstart": true}, "video": {"loop": true}})");
  App.Open();
  const auto waves = App.Project.App().CurrentProject()->AllWorkspaceInstances().front();
  const auto isPlaying = [&] {
    const auto film = std::dynamic_pointer_cast<Sdk::IMediaView>(waves->ExtensionView());
    return film && film->IsPlaying();
  };
  WaitUntil(isPlaying);
  App.Page().Standby()->SetStandbyAfterDuration(0.01);
  WaitUntil([&] { return App.Page().Standby()->IsActive(); });
  EXPECT_FALSE(isPlaying());
  EXPECT_FALSE(App.Page().Project()->Workspace().IsEmpty()) << "this is no kiosk: somebody's work lies there";
}

TEST_F(Standby, CallsOffAFilmThatWasToStartByItself) {
  AddFilm("a.mp4");
  App.Project.Write("Waves.mp4", Film());
  App.Project.Write("Waves_meta.json", R"({"video": {"loop": true, "autoplay": {"delay": 900}}})");
  const UI::StandbyViewModel& standby = Open(10);
  const auto shown = App.Project.Show("Waves.mp4");
  std::shared_ptr<BasePlugin::AudioVideoViewModel> waves;
  WaitUntil([&] {
    waves = std::dynamic_pointer_cast<BasePlugin::AudioVideoViewModel>(shown->ExtensionView());
    return waves && !waves->Control()->Playback().IsOpening();
  });
  Time->Advance(10min);
  EXPECT_TRUE(standby.IsActive());
  Time->Advance(10min);
  EXPECT_FALSE(waves->IsPlaying());
}

TEST_F(Standby, ClearsTheBoardOfAKiosk) {
  AddFilm("a.mp4");
  App.Project.Write("Site.html", "<p>It may sound for ever.");
  Open();
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  App.Project.Show("Site.html");
  Time->Advance(10min);
  Time.reset();
  WaitUntil([&] { return App.Page().Project()->Workspace().IsEmpty(); });
  EXPECT_TRUE(App.Page().Standby()->IsActive());
}

TEST_F(Standby, PlaysItsFilmsAgainAndAgainPastABrokenOneUntilSomebodyTouchesIt) {
  AddFilm("a.mp4", false);
  AddFilm("b.mp4");
  UI::StandbyViewModel& standby = Open();
  int showings = 0;
  const Subscription counting = standby.RegisterPropertyChanged(
      &UI::StandbyViewModel::itemChanged, [&] { showings += standby.Item().ViewModel != nullptr; });
  QGuiApplication::inputMethod()->show();
  Time->Advance(10min);
  Time.reset();
  WaitUntil([&] { return ColorName(App.Picture().pixelColor(640, 400)) == "red"; });
  EXPECT_FALSE(QGuiApplication::inputMethod()->isVisible()) << "the keyboard would lie above the film";
  WaitUntil([&] { return showings > 4; });
  EXPECT_TRUE(standby.IsActive());

  App.Tap("Full screen");  // The press is the standby's alone.
  App.WaitForPage<UI::StartPageViewModel>();
  EXPECT_FALSE(App.Shell().IsFullscreen());
  EXPECT_FALSE(App.TryFind("standby"));
}

TEST_F(Standby, EndsWhenAllItsFilmsHaveFailed) {
  AddFilm("a.mp4", false);
  AddFilm("b.mp4", false);
  Open();
  Time->Advance(10min);
  Time.reset();
  App.WaitForPage<UI::StartPageViewModel>();
  EXPECT_THAT(App.Troubles().filter("Cannot play the standby item"), testing::SizeIs(2));
}

TEST_F(Standby, OnTheStartPagePlaysTheFilmOfTheSource) {
  App.Project.Write("../_standby.mp4", Film());
  const auto page = App.WaitForPage<UI::StartPageViewModel>();
  WaitFor(page->SelectedSource()->RefreshCoreAsync());
  WaitUntil([&] { return !page->SelectedSource()->StandbyInstances().empty(); });
  Time.emplace();
  Resolve<ISettings>()->Set(Settings::Workspace::AutoResetInterval, 2);
  Time->Advance(2min);
  Time.reset();
  App.Find("standby");
  App.Key(Qt::Key_F5);
  EXPECT_FALSE(page->Standby()->IsActive());
  EXPECT_EQ(App.Shell().CurrentPage(), page);
}

}  // namespace
}  // namespace Ivra::Testing
