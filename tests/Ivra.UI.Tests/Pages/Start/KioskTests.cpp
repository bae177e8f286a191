#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "StartPageFixture.h"
#include "Support/FakeDesktop.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

using UI::ProjectPageViewModel, UI::StartPageViewModel;

/// Its content lies on a share that the settings name, and that staff have chosen by "Start here".
class Kiosk : public StartPage {
 protected:
  ~Kiosk() override { Time.reset(); }

  void Begin() {
    App.reset();
    SourceFolder{ApplicationData::LocalCacheFolder()}.Write(
        "settings.json",
        R"({"kova": {"kiosk": true, "sources": {"local": [")" + Share.Path.ToString().toUtf8() + "\"]}}}");
    App.emplace();
    Settle();
  }
  void StartHere() {
    const QString source = "CustomUserLocalLocation/" + QUrl::toPercentEncoding(Share.Path.ToString());
    Resolve<ISettings>()->Set(Settings::Start::Sources::Default, source);
  }
  /// Shows a new board of that universe, on a computer that is no kiosk.
  void Present(const QString& universe) {
    Start("\"sources\": {\"local\": [\"" + Share.Path.ToString().toUtf8() + "\"]}");
    StartHere();
    const auto found = WaitFor(Resolve<UniverseService>()->Sources().Snapshot().back()->GetUniverseAsync(universe));
    UI::EnterProject([&](AppService& app) { app.OpenNewProject(found); });
    App->WaitForPage<ProjectPageViewModel>();
  }
  /// In the settings, and comes back from them.
  void FlipSwitch() {
    App->Key(Qt::Key_F5);
    Tap("kioskSwitch");
    const auto settings = App->WaitForPage<UI::SettingsPageViewModel>();
    App->Key(Qt::Key_Back);
    WaitUntil([&] { return App->Shell().CurrentPage() != settings; });
    Settle();
  }
  void Unmount() { Disk::Move(Share.Path, Elsewhere / "away", Disk::IfTaken::Fail); }
  void Mount() { Disk::Move(Elsewhere / "away", Share.Path, Disk::IfTaken::Fail); }

  /// Of the board, once it is shown.
  QString Universe() { return App->WaitForPage<ProjectPageViewModel>()->Project()->UniverseInfo()->Name(); }
  void Reset() {
    const auto page = App->WaitForPage<ProjectPageViewModel>();
    page->ResetProject();
    WaitUntil([&] { return App->Shell().CurrentPage() != page; });
    Settle();
  }
  void PassHalfAMinute() {
    Time.emplace();  // The page's next wait is on this clock.
    Page().ForceShowSources();
    Time->Advance(30s);
    Settle();
    Time.reset();
  }

  const SourceFolder Share{Elsewhere.MakeFolder("mnt/Share")};
  const FilePath Neighbour = Elsewhere.MakeFolder("mnt/Other");
  std::optional<ManualClock> Time;
};

TEST_F(Kiosk, ComesBackByItselfWithItsShare) {
  Share.AddUniverses({"Fair"});
  Begin();
  StartHere();
  Begin();
  EXPECT_EQ(Universe(), "Fair");

  Unmount();
  Reset();
  App->Find("There is nothing to see here at the moment.");
  App->SavePicture("kiosk-awaits");
  EXPECT_FALSE(App->Shell().HasOpenPopups());
  PassHalfAMinute();
  EXPECT_TRUE(App->Page<StartPageViewModel>());
  Mount();
  PassHalfAMinute();
  EXPECT_EQ(Universe(), "Fair");

  Unmount();
  Begin();  // The computer is up before its share.
  App->Find("There is nothing to see here at the moment.");
  Mount();
  PassHalfAMinute();
  EXPECT_EQ(Universe(), "Fair");
}

TEST_F(Kiosk, ComesBackByItselfWithItsDrive) {
  Elsewhere.MakeFolder("Stick/Kovalis/Fair");
  Begin();
  Resolve<ISettings>()->Set(Settings::Start::Sources::Default, "RemovableDevice/stick");
  Begin();
  for (int times = 0; times < 2; ++times) {
    App->Find("There is nothing to see here at the moment.");
    Resolve<FakeDriveWatcher>()->Report.Added("stick", (Elsewhere / "Stick").ToString());
    PassHalfAMinute();
    EXPECT_EQ(Universe(), "Fair");
    Resolve<FakeDriveWatcher>()->Report.Removed("stick");
    Reset();
  }
}

TEST_F(Kiosk, ShowsTheDocumentsWhileItsShareIsAwayAndChangesOverWithTheNextReset) {
  Share.AddUniverses({"Fair"});
  Documents.AddUniverses({"Own"});
  Begin();
  StartHere();
  Unmount();
  Begin();
  EXPECT_EQ(Universe(), "Own");
  Reset();
  EXPECT_EQ(Universe(), "Own");
  Mount();
  Reset();
  EXPECT_EQ(Universe(), "Fair");
}

TEST_F(Kiosk, LetsVisitorsChooseAndLeavesStaffInTheSettings) {
  Share.AddUniverses({"Fair", "Museum"});
  Begin();
  StartHere();
  Unmount();
  Begin();
  Mount();
  PassHalfAMinute();
  EXPECT_EQ(Listed(), "Universes: Fair Museum");
  PassHalfAMinute();
  EXPECT_TRUE(App->Page<StartPageViewModel>());

  Disk::Delete(Share.Path / "Museum");
  Time.emplace();
  Page().ForceShowSources();
  App->Key(Qt::Key_F5);
  Time->Advance(5min);
  EXPECT_TRUE(App->Page<UI::SettingsPageViewModel>());
}

TEST_F(Kiosk, ReturnsToItsBoardFromTheSettingsThatAVisitorHasLeftOpen) {
  Share.AddUniverses({"Fair"});
  Begin();
  StartHere();
  Begin();
  for (const int minutes : {5, 6}) {
    EXPECT_EQ(Universe(), "Fair");
    MetadataContainer& answers = App->Page<ProjectPageViewModel>()->Project()->Data();
    EXPECT_EQ(answers.GetValue("name", ""), "") << "the next visitor would read it";
    answers.SetValue("name", "Ada");
    Time.emplace();
    App->Tap("settingsShortcut");
    Settle();
    EXPECT_TRUE(App->Page<ProjectPageViewModel>()) << "only staff hold it";
    App->Press(0, At("settingsShortcut"));
    Time->Advance(5s);
    App->WaitForPage<UI::SettingsPageViewModel>();
    App->Lift(0);
    if (minutes == 6) Safe::Forget(FailureOf(Resolve<IDialogService>()->AskAsync({.Title = "Sure?"})));
    Resolve<ISettings>()->Set(Settings::Workspace::AutoResetInterval, minutes);
    Time->Advance(4min);
    EXPECT_TRUE(App->Page<UI::SettingsPageViewModel>());
    Time->Advance(2min);
    Time.reset();
  }
  EXPECT_EQ(Universe(), "Fair");
}

TEST_F(Kiosk, BeginsWithItsOwnBoardAndKeepsThePresentersUntilItEnds) {
  Share.AddUniverses({"Fair"});
  Present("Fair");
  const auto board = [&] { return App->WaitForPage<ProjectPageViewModel>()->Project(); };
  board()->Data().SetValue("note", "unsaved");

  FlipSwitch();
  EXPECT_EQ(board()->Data().GetValue("note", ""), "");
  EXPECT_TRUE(board()->IsKioskDefault());
  Reset();

  Resolve<ISettings>()->Set(Settings::Kiosk, false);
  App.reset();
  ApplicationDataContainer().SetValue("app.firstRun", true);  // It was a kiosk from its first day.
  App.emplace();
  EXPECT_EQ(board()->Data().GetValue("note", ""), "unsaved");
}

TEST_F(Kiosk, GivesThePresentersBoardBackAsSoonAsTheSettingsEndIt) {
  Share.AddUniverses({"Fair"});
  const auto board = [&] { return App->WaitForPage<ProjectPageViewModel>()->Project(); };
  for (const bool hasChoice : {false, true}) {
    SCOPED_TRACE(hasChoice);
    if (hasChoice) Share.AddUniverses({"Museum"});
    Present("Fair");
    board()->Data().SetValue("note", "unsaved");
    FlipSwitch();
    if (hasChoice) Tap("Museum");
    board()->Data().SetValue("name", "Ada");
    if (hasChoice) Reset();
    FlipSwitch();
    EXPECT_EQ(board()->Data().GetValue("note", ""), "unsaved");
    EXPECT_EQ(board()->Data().GetValue("name", ""), "") << "a visitor's";
    EXPECT_TRUE(board()->ModifiedSinceLastSave()) << "whoever leaves it is asked";
    WaitFor(Resolve<AppService>()->CloseProjectAsync());
  }
}

TEST_F(Kiosk, StaysOnItsBoardWhereNothingHasWaitedForItsEnd) {
  Share.AddUniverses({"Fair"});
  Begin();
  StartHere();
  Begin();
  EXPECT_EQ(Universe(), "Fair");
  FlipSwitch();
  EXPECT_EQ(Universe(), "Fair");
  EXPECT_FALSE(App->Page<ProjectPageViewModel>()->Project()->ModifiedSinceLastSave());
}

TEST_F(Kiosk, LeavesNoDialogBehindWhereAVisitorsChoiceIsAway) {
  Share.AddUniverses({"Fair", "Museum"});
  Begin();
  StartHere();
  Begin();
  Unmount();
  Tap("Museum");
  App->Find("There is nothing to see here at the moment.");
  EXPECT_FALSE(App->Shell().HasOpenPopups());
  Mount();
  PassHalfAMinute();
  EXPECT_EQ(Listed(), "Universes: Fair Museum");
}

}  // namespace
}  // namespace Ivra::Testing
