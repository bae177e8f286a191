#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI.Editor/Page/EditUniverse.h"
#include "Ivra.UI.Editor/Page/MainViewModel.h"
#include "Ivra.UI/Activation/Activations.h"
#include "Ivra.UI/Activation/Internal/ProtocolAppActivationUriParser.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "Support/App/PresentedProject.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"
#include "TestCloud.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;

TEST(KovaLink, SaysWhatToOpen) {
  using enum UI::UriAction;
  const QString huge = "kova://openproject?projectData={\"a\":\"" + QString(70'000, 'x') + "\"}";
  const struct {
    QString Link;
    UI::UriAction Action;
    QString Project{}, Universe{}, SourcePath{};
    JsonObject Data{};
  } cases[] = {
      {"kova://OPENPROJECT?PATH=a/b/c/My%20project", OpenProject, "a/b/c/My project", "", "a/b/c/My project"},
      {"kova://openorcreateproject?uid=u&projectData=%7B%22a%22:%22x+y%2B%22%7D",
       OpenOrCreateProject,
       "u",
       "",
       "u",
       {{"a", "x y+"}}},
      {"kova://openuniverse?uid=u&path=old&path=new", OpenUniverse, "", "new", "new"},
      {"kova://openoraddsource?path=p&channelRelativeUrl=%2Fsales", OpenOrAddSource, "", "", "/sales"},
      {"kova://openoraddsource?path=p&projectData=[1]", OpenOrAddSource, "", "", "p"},
      {"kova://format?path=p&projectData={broken", Unknown},
      {huge, OpenProject},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Link.left(80).toStdString());
    const UI::ProtocolAppActivationUriParser link{QUrl(c.Link)};
    EXPECT_EQ(link.Action, c.Action);
    EXPECT_EQ(link.ProjectPath, c.Project);
    EXPECT_EQ(link.UniversePath, c.Universe);
    EXPECT_EQ(link.Source.Path, c.SourcePath);
    EXPECT_EQ(link.ProjectData, c.Data);
  }
}

class Starting : public testing::Test {
 protected:
  Starting() {
    QImage pixels(160, 100, QImage::Format_RGB32);
    pixels.fill(Qt::darkCyan);
    for (const char* name : {"one.png", "addsource two.png"}) _folder.Write(name, EncodePng(pixels));
  }

  void start(const QStringList& arguments) {
    UI::SetupHandler plugins = TestCloud::Plugins();
    plugins.OtherPlugins = {{"Pictures", [](auto& host) { host.template Register<BasePlugin::ImagePlugin>(); }}};
    _app.reset();
    _app.emplace(AppOptions{plugins, UI::ActivationFromArgs({arguments, _folder.Path()}), {1280, 800}, false});
  }
  void startAgain(const QStringList& arguments) {
    UI::Setup::ActivateShell(UI::ActivationFromArgs({arguments, _folder.Path()}));
  }
  /// Leaves "Trip", with one picture, in the universe "Universe". The program does not run afterwards.
  FilePath storeProject() {
    start({});
    _app->WaitForPage<UI::StartPageViewModel>();
    WaitFor(Resolve<UI::IStartStages>()->EnsureShellFullyInitializedAsync());
    const FilePath package = [&] {
      const ServedProject project;
      project.Write("Harbour.png", _folder.Read("one.png"));
      project.Show("Harbour.png");
      return project.Save("Trip").ProjectFile->StorageFile()->Path();
    }();
    _app.reset();
    return package;
  }
  void quit() {
    WaitFor(Resolve<AppService>()->CloseProjectAsync());
    _app.reset();
  }

  std::shared_ptr<Project> project() const {
    _app->WaitForPage<UI::ProjectPageViewModel>();
    return Resolve<AppService>()->RequireProject();
  }
  QStringList board(qsizetype count) const {
    WaitUntil([&] { return project()->Workspace().Count() >= count; });
    QStringList names;
    for (const auto& instance : project()->Workspace()) names << instance->Item()->Name();
    return names;
  }
  void expectMessage(const QString& words) {
    WaitUntil([&] { return _app->TryFind("Close") && !_app->Troubles().filter(words).isEmpty(); });
    _app->Key(Qt::Key_Escape);
    WaitUntil([&] { return !_app->Shell().HasOpenPopups(); });
  }

  TempFolder _folder;
  std::optional<RunningApp> _app;
};

TEST_F(Starting, FilesGoOntoANewBoardAndThoseOfASecondStartJoinThem) {
  start({"one.png", (_folder / "addsource two.png").ToUrl().toString()});
  EXPECT_THAT(board(2), ElementsAre("one", "addsource two"));
  startAgain({"addsource two.png", "ignored.kova"});
  EXPECT_THAT(board(3), testing::SizeIs(3));
  const QString broken = "caf\xEF\xBF\xBD.png";  // What becomes of a name that is no valid text.
  startAgain({broken, "one.png"});
  EXPECT_THAT(board(4), testing::SizeIs(4));
  _app->Find(Res::Format("Activation.NoSuchFile", (_folder / broken).ToString()));
  EXPECT_EQ(_app->Troubles(), QStringList());
}

TEST_F(Starting, AStoredProjectOpensByItsFileOrByALink) {
  Disk::Copy(storeProject(), _folder / "Trip.KOVA", Disk::IfTaken::Fail);
  for (const QStringList& arguments : {QStringList{"one.png", "Trip.KOVA"},
                                       {"kova://openproject?path=Local//Universe/Trip"},
                                       {"kova://openproject?path=TestCloud/Sales/Universe/Trip&category=A&name=B"}}) {
    start(arguments);
    EXPECT_THAT(board(1), ElementsAre("Harbour")) << arguments.last();
    quit();
  }
}

TEST_F(Starting, WhoeverDoesNotWaitForASilentCloudGetsTheStartPageAndKeepsIt) {
  storeProject();
  const TaskSource<> answer;
  TestCloud::Silence = [answer] { return answer.GetTask(); };
  start({"kova://openproject?path=TestCloud/Home/Universe/Trip"});
  _app->Tap("Cancel");
  _app->WaitForPage<UI::StartPageViewModel>();
  answer.SetResult();
  Settle();
  EXPECT_TRUE(_app->Page<UI::StartPageViewModel>());
  EXPECT_FALSE(Resolve<AppService>()->CurrentProject());
}

TEST_F(Starting, ABoardThatOpensWhileAnotherIsLookedForStays) {
  ZipWriter package;
  package.CreateEntryFromBytes(R"({"FileVersion": 4, "Name": "Trip", "UId": "TestCloud/Home/Universe/Trip"})",
                               "meta.json", CompressionLevel::Fastest);
  package.CreateEntryFromBytes("{}", "state.json", CompressionLevel::Fastest);
  package.Save(_folder / "Trip.kova");
  storeProject();
  for (const char* slow : {"kova://openproject?path=TestCloud/Home/Universe/Trip", "Trip.kova"}) {
    SCOPED_TRACE(slow);
    start({});
    _app->WaitForPage<UI::StartPageViewModel>();
    const TaskSource<> answer;
    TestCloud::Silence = [answer] { return answer.GetTask(); };
    startAgain({slow});
    Settle();
    startAgain({"one.png"});
    EXPECT_THAT(board(1), ElementsAre("one"));
    const auto opened = project();
    EXPECT_FALSE(_app->Shell().HasOpenPopups());
    answer.SetResult();
    Settle();
    EXPECT_EQ(Resolve<AppService>()->CurrentProject(), opened);
    quit();
  }
}

TEST_F(Starting, AProjectOpensAtOnceAlsoOverSettingsAndWhileAUniverseIsEdited) {
  const FilePath package = storeProject();
  const std::function<void()> pages[] = {
      [this] {
        Resolve<IUIService>()->NavigateTo<UI::SettingsPageViewModel>();
        _app->WaitForPage<UI::SettingsPageViewModel>();
      },
      [this] {
        const auto universe = WaitFor(Resolve<AppService>()->TryFindUniverseInfoAsync("Local//Universe"));
        WaitFor(UI::Editor::EditUniverseAsync(universe));
        _app->WaitForPage<UI::Editor::MainViewModel>();
      }};
  for (const auto& open : pages) {
    start({});
    _app->WaitForPage<UI::StartPageViewModel>();
    open();
    startAgain({package.ToString()});
    EXPECT_THAT(board(1), ElementsAre("Harbour"));
    quit();
  }
}

TEST_F(Starting, ALinkCreatesAProjectWithItsDataAndAnotherClosesThatForAUniverse) {
  storeProject();
  start({R"(kova://openorcreateproject?path=Local//Universe/Lyon&projectData={"client":"Ada"})"});
  EXPECT_EQ(project()->Name(), "Lyon");
  EXPECT_FALSE(project()->NeedSaveAs()) << "The link has given its name.";
  EXPECT_EQ(project()->Data().GetValue<QString>("client"), "Ada");

  startAgain({"kova://share"});
  Settle();
  _folder.Write("Damaged.kova", "no package");
  const std::pair<QString, QString> leadNowhere[] = {
      {"kova://format", "names nothing"},
      {"kova://openproject?path=Local//Universe/Gone", "“Gone” cannot be found"},
      {"kova://openuniverse?path=Local//Gone", "“Gone” cannot be found"},
      {"Damaged.kova", "UnHandledException"},
  };
  for (const auto& [argument, words] : leadNowhere) {
    startAgain({argument});
    expectMessage(words);
    ASSERT_EQ(project()->Name(), "Lyon") << argument;
  }

  project()->MarkModified();
  startAgain({"kova://openuniverse?path=TestCloud/Home/Universe"});
  WaitUntil([&] {
    if (_app->TryFind("Don’t save")) _app->Tap("Save");
    const auto page = _app->Page<UI::ProjectPageViewModel>();
    return page && page->Project()->UniverseInfo()->UId() == "TestCloud/Home/Universe";
  });
  EXPECT_TRUE(WaitFor(Resolve<AppService>()->TryFindProjectInfoAsync("Local//Universe/Lyon")));
}

TEST_F(Starting, WhatLeadsNowhereSaysWhyAndEndsOnTheStartPage) {
  Disk::WriteSafely(storeProject(), "no package");
  _folder.Write("Damaged.kova", "no package");
  const std::pair<QStringList, QString> cases[] = {
      {{"Damaged.kova"}, "UnHandledException"},
      {{"gone.png"}, "gone.png” cannot be found"},
      {{"kova://openproject?path=Local//Universe/Gone"}, "“Gone” cannot be found"},
      {{"kova://openproject?path=Local//Universe/Trip"}, "“Trip.kova” cannot be opened: its file is damaged"},
      {{"kova://openoraddsource?path=CustomUserLocalLocation/%252Fetc"}, "Can't find StorageProvider"},
      {{"--frobnicate"}, "does not understand"},
      {{"autolocalsource"}, "must be followed by a path"},
  };
  for (const auto& [arguments, words] : cases) {
    SCOPED_TRACE(words.toStdString());
    start(arguments);
    expectMessage(words);
    _app->WaitForPage<UI::StartPageViewModel>();
    EXPECT_FALSE(Resolve<AppService>()->CurrentProject());
  }
}

TEST_F(Starting, AVerbAddsTheWorkingFolderAsASource) {
  start({"addsource"});
  WaitUntil([&] {
    const auto& sources = Resolve<UniverseService>()->Sources();
    return std::ranges::find(sources, _folder.Path().ToString(), &IUniverseSource::RelativeId) != sources.end();
  });
}

TEST_F(Starting, CrashedWorkComesBeforeAFileAndAKioskBeforeBoth) {
  const FilePath package = storeProject();
  const auto crashWithWork = [&] {
    start({"one.png"});
    board(1);
    WaitFor(project()->Workspace()[0]->PrepareAsync());
    WaitFor(Resolve<Core::UI::AppStorageService>()->WriteCurrentProjectStateAsync(project()));
    WaitFor(Resolve<Core::UI::AppStorageService>()->MarkCurrentProjectAsSafeAsync(project()));
  };
  crashWithWork();
  start({"addsource two.png"});
  EXPECT_THAT(board(2), ElementsAre("one", "addsource two"));
  quit();

  crashWithWork();
  start({package.ToString()});
  EXPECT_THAT(board(1), ElementsAre("one"));
  _app->Tap("Don’t save");
  WaitUntil([&] {
    const auto page = _app->Page<UI::ProjectPageViewModel>();
    return page && page->Project()->Name() == u"Trip";
  });
  quit();

  crashWithWork();
  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", R"({"kova": {"kiosk": true}})");
  start({"addsource two.png"});
  EXPECT_TRUE(project()->IsKioskDefault());
  EXPECT_TRUE(Resolve<ISettings>()->Get(Settings::Workspace::DisableSaving));
  EXPECT_EQ(project()->UniverseInfo()->Name(), "Universe");
  EXPECT_THAT(board(0), testing::Not(testing::Contains("one")));
}

TEST_F(Starting, AProjectThatACrashHasBroughtBackIsNotOpenedOnceMore) {
  const QString package = storeProject().ToString(), link = "kova://openproject?path=Local//Universe/Trip";
  for (const QString& argument : {package, link, package}) {
    start({argument});
    EXPECT_THAT(board(1), ElementsAre("Harbour"));
    startAgain({argument});
    Settle();
    EXPECT_FALSE(_app->Shell().HasOpenPopups()) << argument;
    project()->MarkModified();
    WaitFor(Resolve<AppService>()->KeepWorkAsync());
  }
  EXPECT_TRUE(project()->IsCrashed());
  quit();
}

TEST_F(Starting, ALinkToAProjectWhoseLocationIsGoneNamesTheWorkThatWaits) {
  const FilePath universe = storeProject().Parent().Parent().Parent();
  const QString link = "kova://openproject?path=Local//Universe/Trip";
  start({link});
  board(1);
  project()->MarkModified();
  WaitFor(Resolve<AppService>()->KeepWorkAsync());
  _app.reset();
  Disk::Move(universe, universe.Parent() / "Elsewhere", Disk::IfTaken::Fail);
  start({link});
  WaitUntil([] {
    const auto notices = Resolve<UI::NoticeService>();  // Another tells first what the board lacks.
    if (notices->Message() == Res::Format("Activation.Waiting", "Trip")) return true;
    notices->Dismiss();
    return false;
  });
  EXPECT_FALSE(_app->Shell().HasOpenPopups());
  quit();
}

TEST_F(Starting, WhatIsStillLookedForAsItsBoardClosesOpensAfterwards) {
  struct SlowLink final : UI::IAppActivation {
    Task<> HandleAsync(UI::AppActivationUIContext context) override {
      Pages.push_back(context);
      if (context != UI::AppActivationUIContext::Project) co_return;
      co_await Answer.GetTask();
      Handled = false;
    }
    TaskSource<> Answer;
    std::vector<UI::AppActivationUIContext> Pages;
  };
  start({"one.png"});
  board(1);
  const auto link = std::make_shared<SlowLink>();
  UI::Setup::ActivateShell(link);
  WaitUntil([&] { return !link->Pages.empty(); });
  WaitFor(Resolve<AppService>()->CloseProjectAsync());
  Resolve<IUIService>()->GoBackTo<UI::StartPageViewModel>();
  _app->WaitForPage<UI::StartPageViewModel>();
  Settle();
  link->Answer.SetResult();
  WaitUntil([&] { return link->Pages.size() == 2; });
  EXPECT_EQ(link->Pages.back(), UI::AppActivationUIContext::Start);
}

TEST_F(Starting, WorkThatMayEndTheProgramOpensOnlyIfItsUserWantsIt) {
  start({"one.png"});
  board(1);
  WaitFor(project()->Workspace()[0]->PrepareAsync());
  WaitFor(Resolve<AppService>()->KeepWorkAsync());
  _app.reset();
  Disk::CreateFolder(ApplicationData::LocalFolder());
  Disk::Move(ApplicationData::TemporaryFolder() / "sessions", ApplicationData::LocalFolder() / "set-aside",
             Disk::IfTaken::Replace);

  for (const char* answer : {"Not now", "Open"}) {
    start({});
    _app->Find("Open the recovered work on “Project”?");
    _app->SavePicture("set-aside");
    _app->Tap(answer);
    if (answer == QString("Open")) break;
    _app->WaitForPage<UI::StartPageViewModel>();
  }
  EXPECT_THAT(board(1), ElementsAre("one"));
  quit();
}

TEST_F(Starting, OnASharedComputerOnlyTheButtonDeletesWork) {
  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  Disk::WriteSafely(shared, QByteArray());
  start({"one.png"});
  board(1);
  WaitFor(project()->Workspace()[0]->PrepareAsync());
  WaitFor(Resolve<AppService>()->KeepWorkAsync());
  _app.reset();
  for (const bool deletes : {false, true}) {
    start({});
    _app->Find("Open the recovered work on “Project”?");
    _app->SavePicture("set-aside-shared");
    deletes ? _app->Tap("Delete") : _app->Key(Qt::Key_Escape);
    _app->WaitForPage<UI::StartPageViewModel>();
  }
  EXPECT_THAT(WaitFor(Resolve<AppStorageService>()->GetSetAsideWorkAsync()), testing::IsEmpty());
}

TEST_F(Starting, AFailedStartOffersToQuit) {
  for (const bool quits : {true, false}) {
    RunningApp app({.Plugins = {.OnShellInitializing = [] { throw Exception("No room."); }}, .WaitsForStart = false});
    app.Find("No room.");
    app.Tap(quits ? "Quit" : "Continue anyway");
    WaitUntil([&] { return quits ? !app.Window().isVisible() : app.Page<UI::StartPageViewModel>() != nullptr; });
  }
}

TEST_F(Starting, SharingImportsOnlyWhatWasJustConfirmed) {
  const auto waitUntilWritten = [&] {
    WaitUntil([&] { return _app->TryFind("Add to the board") && _app->Find("Add to the board")->isEnabled(); });
  };
  _folder.MakeFolder("skipped");
  start({"--share", "addsource two.png", "https://example.org/a?b=c"});
  waitUntilWritten();
  _app->SavePicture("share");
  _app->Tap("Cancel");
  EXPECT_EQ(Disk::ReadAll(ApplicationData::TemporaryFolder() / "shared/sharedWeb.kvurl"),
            "url=https://example.org/a?b=c");
  WaitUntil([&] { return !_app->TryFind("Add to the board"); });

  startAgain({"--share", "one.png", "skipped", "one.png"});
  waitUntilWritten();
  _app->Tap("Add to the board");
  EXPECT_THAT(board(2), ElementsAre("one", "one (1)"));

  startAgain({"--share", "gone.png"});
  _app->Find("The file “" + (_folder / "gone.png").ToString() + "” cannot be found.");
  EXPECT_FALSE(_app->Find("Add to the board")->isEnabled());
}

TEST(CloudBackgroundTask, RunsEveryHourAlsoAfterAFailure) {
  ManualClock clock;
  TestCloud::Updates = 0;
  const StartedApp app(TestCloud::Plugins());
  WaitFor(Resolve<UI::IStartStages>()->EnsureMinimalServicesInitializedAsync());
  clock.Advance(59min);
  EXPECT_EQ(TestCloud::Updates, 0);
  clock.Advance(62min);
  EXPECT_EQ(TestCloud::Updates, 2);
  EXPECT_THAT(app.Troubles().filter("Failed to update cloud universes source in background"), testing::SizeIs(1));
}

}  // namespace
}  // namespace Ivra::Testing
