#include <QMimeData>
#include <QUrlQuery>

#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Sdk/Accounts/CloudSignIn.h"
#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "StartPageFixture.h"
#include "Support/FakeDesktop.h"
#include "Support/FakePickers.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;

/// One library, added from the menu. The test says when its folder is there and how each update ends.
struct SlowCloud final : Sdk::ICloudStoragePlugin, Sdk::ICloudSourcesBackgroundCacheUpdater, ICloudSignIn {
  static constexpr auto Id = "Test.Cloud";
  static SlowCloud& Install() {
    Resolve<PluginService>()->Register<SlowCloud>();
    return dynamic_cast<SlowCloud&>(*Resolve<UniverseService>()->GetSourceProviders().back().Provider);
  }

  std::vector<Sdk::AddSourceCommand> AddSourceCommands() override {
    return {{"Team library", [this] { return AddSourceAsync("x|teamschannel", {}); }}};
  }
  Task<> AddSourceAsync(QString relativeId, Sdk::UniverseSourceActivationAttributes) override {
    Resolve<UniverseService>()->RegisterCloudSource(*this,
                                                    {.RelativeId = relativeId, .Name = "R&D", .Category = "A=B"});
    co_return;
  }
  Task<> LoadSourcesAsync() override { co_return; }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource>,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    return Root.GetTask();
  }
  Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(std::shared_ptr<ICloudUniverseSource>,
                                                         std::shared_ptr<IBackgroundUpdateProgress>,
                                                         SourceCacheUpdateMode mode) override {
    Modes.push_back(mode);
    MayAskToSignIn = UserAction::Current() != nullptr;
    return TaskFromResult(End);
  }
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(std::shared_ptr<ICloudUniverseSource>) override {
    co_return QDateTime({2024, 5, 17}, {10, 30});
  }

  bool NeedsSignIn() const override { return IsSignedOut; }

  bool IsSignedOut = false;
  bool MayAskToSignIn = false;
  TaskSource<std::shared_ptr<IIvraFolder>> Root;
  BackgroundUpdateEndStatus End = BackgroundUpdateEndStatus::Error;
  std::vector<SourceCacheUpdateMode> Modes;
};

struct Accounts final : IMicrosoftAccountsService {
  QString Key() const override { return "msaccount"; }
  QVariant FindValue(const QString&, QMetaType) const override { return {}; }
  std::optional<MSAccount> CurrentOrganizationAccount() const override { return Current; }
  Task<std::optional<MSAccountToken>> RequestAccessTokenAsync(MSTokenRequest) override { co_return std::nullopt; }
  Task<MSAccountToken> RequestTokenByPasswordAsync(MSPasswordRequest) override { co_return {}; }
  void SetUnattended() override {}
  Task<bool> CheckOrganizationAccountAsync() override {
    Current = {.DisplayName = "Ann"};  // It was remembered.
    AccountAdded.Raise(*Current);
    co_return true;
  }
  Task<> ManageAccountsAsync() override { co_return; }
  Task<> ForgetAccountsAsync() override {
    AccountRemoved.Raise(*std::exchange(Current, {}));
    co_return;
  }
  QString GetMsServiceClientAppId(MSService) const override { return {}; }
  Task<QByteArray> GetCurrentAccountPictureAsync() override { co_return Picture; }
  QString GetCurrentAccountProperty(const QString&, const QString&) const override { return {}; }
  std::optional<MSAccount> Current;
  QByteArray Picture = "a picture";
};

class StartPageSources : public StartPage {
 protected:
  SlowCloud& addCloud() {
    SlowCloud& cloud = SlowCloud::Install();
    Tap("Add a location");
    Tap("Team library");
    Settle();
    return cloud;
  }
};

TEST_F(StartPageSources, ADriveComesAndGoes) {
  Elsewhere.MakeFolder("Stick/Kovalis/Fair");
  Start();
  const auto drives = Resolve<FakeDriveWatcher>();
  drives->Report.Added("stick", (Elsewhere / "Stick").ToString());
  Tap("Stick");
  App->Find("Fair");
  Tap("Open");

  drives->Report.Removed("stick");
  Settle();
  EXPECT_THAT(SourceNames(), ElementsAre("Documents"));
  App->Find("Empty project");
}

TEST_F(StartPageSources, APickedUniverseBringsItsNeighboursUntilTheyAreRemoved) {
  FakePickers::Install()->Answer = {Elsewhere.MakeFolder("Shows/Alpha")};
  Elsewhere.MakeFolder("Shows/Beta");
  Elsewhere.MakeFolder("Shows/.config");
  Start();
  Tap("Add a location");
  Tap("Folder");
  EXPECT_EQ(Listed(), "Universes: Alpha Beta");
  Choose("Shows", "Remove from the list");
  WaitUntil([&] { return SourceNames() == QStringList("Documents"); });
}

TEST_F(StartPageSources, AskBeforeProjectsOfThisComputerGoFromTheList) {
  Start();
  AddShows();
  const auto source = Resolve<UniverseService>()->Sources().Snapshot().back();
  SourceFolder{Core::UI::ProjectFolders::LocalProjectsOf(*source)}.Write("Alpha/_projects/Trip/Trip.kova");
  Choose("Shows", "Remove from the list");
  Tap("Cancel");
  EXPECT_THAT(SourceNames(), ElementsAre("Documents", "Shows"));
  Choose("Shows", "Remove from the list");
  Tap("Remove from the list");
  WaitUntil([&] { return SourceNames().size() == 1; });
}

TEST_F(StartPageSources, WhatIsOnThisComputerOpensWhileItsLocationIsAway) {
  Start();
  const SourceFolder shows = AddShows();
  const auto source = Resolve<UniverseService>()->Sources().Snapshot().back();
  SourceFolder{Core::UI::ProjectFolders::LocalProjectsOf(*source)}.AddProject(
      "Alpha", {.UId = source->UId() + "/Alpha/Trip", .Name = "Trip"});
  Disk::Delete(shows.Path);
  Start();
  Tap("Shows");
  App->Find("Failed to load settings");
  Tap("Open");
  EXPECT_EQ(Listed(), "Today: Trip");
  Tap("Trip");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Resolve<AppService>()->CurrentProject()->MissingUniverse(), source->UId() + "/Alpha");

  Resolve<AppService>()->RequestCloseProject();
  App->WaitForPage<UI::StartPageViewModel>();
  EXPECT_EQ(Source().Name(), "Shows");
  EXPECT_EQ(Listed(), "Today: Trip");
}

TEST_F(StartPageSources, WhatWasSavedOnThisComputerIsAmongTheDocumentsWhileItsDriveIsAway) {
  Elsewhere.MakeFolder("Stick/Kovalis/Fair");
  const auto plug = [&] {
    Resolve<FakeDriveWatcher>()->Report.Added("stick", (Elsewhere / "Stick").ToString());
    Settle();
  };
  const auto save = [](std::optional<ProjectSaveOptions> options = {}) {
    const auto app = Resolve<AppService>();
    app->CurrentProject()->Data().SetValue("text", options ? "first" : "next");
    WaitFor(app->SaveCurrentProjectAsync(ProjectStore::Universe, options));
  };
  const auto close = [&] {
    Resolve<AppService>()->RequestCloseProject();
    App->WaitForPage<UI::StartPageViewModel>();
    Settle();
  };
  for (const auto& [universe, missing] : {std::pair("Fair", "RemovableDevice/stick/Fair"), {"Empty project", ""}}) {
    SCOPED_TRACE(universe);
    Start();
    plug();
    Tap("Stick");
    Tap(universe);
    App->WaitForPage<UI::ProjectPageViewModel>();
    Resolve<FakeDriveWatcher>()->Report.Removed("stick");
    App->Tap("Ignore");
    save(ProjectSaveOptions{.Name = "Trip", .Store = ProjectStore::Local});
    WaitFor(Resolve<AppService>()->CloseProjectAsync(UnsavedWork::Keep));
    App.emplace(AppOptions{.Size = {1920, 1080}});
    App->WaitForPage<UI::ProjectPageViewModel>();
    save();
    close();
    EXPECT_EQ(Source().Name(), "Documents");
    EXPECT_EQ(Listed(), "Today: Trip");

    Tap("Trip");
    App->WaitForPage<UI::ProjectPageViewModel>();
    const auto trip = Resolve<AppService>()->CurrentProject();
    EXPECT_EQ(trip->MissingUniverse(), missing);
    const auto saveAs = MakeShared<UI::SaveDialogViewModel>(trip, ProjectStore::Universe, false);
    WaitFor(saveAs->InitSourcesAsync());
    EXPECT_TRUE(saveAs->CanSave()) << "among the documents";
    save();
    close();
    EXPECT_EQ(Listed(), "Today: Trip");

    Tap("Trip");
    App->WaitForPage<UI::ProjectPageViewModel>();
    plug();
    close();
    EXPECT_EQ(Listed(), "") << "It is back under its drive.";
    Tap("Stick");
    Tap("Open");
    EXPECT_EQ(Listed(), "Today: Trip");

    Start(R"("start": {"projects": {"open": {"anySource": true}}})");
    Tap("Open");
    EXPECT_EQ(Listed(), "Today: Trip") << "once";
    Disk::Delete(Core::UI::ProjectFolders::LocalProjectsRoot());
  }
}

TEST_F(StartPageSources, AKioskStaysOneWhileItsDriveIsAway) {
  Documents.AddUniverses({"Own"});
  Start();
  const SourceFolder shows = AddShows();
  shows.Write("_settings.json", R"({"kova": {"kiosk": true}})");
  const auto isKiosk = [] { return Resolve<ISettings>()->Get(Settings::Kiosk); };
  Tap("Shows");
  WaitUntil(isKiosk);

  Start();
  Disk::Delete(shows.Path);
  Tap("Shows");
  App->Find("There is nothing to see here at the moment.");
  Settle();
  EXPECT_TRUE(isKiosk());

  ManualClock time;
  Page().ForceShowSources();
  time.Advance(30s);  // The universe in the documents would open without a kiosk.
  EXPECT_TRUE(App->Page<UI::StartPageViewModel>());
  EXPECT_TRUE(isKiosk());
}

TEST_F(StartPageSources, AFolderThatIsAwayStaysListedAndComesBackByItself) {
  Start();
  const SourceFolder shows = AddShows();
  Disk::Move(shows.Path, shows.Path.Parent() / "Renamed", Disk::IfTaken::Fail);  // Its neighbours are there.
  ManualClock time;
  Start();
  Tap("Shows");
  App->Find("Failed to load settings");
  App->Find("Not connected");
  App->SavePicture("start-error");
  Settle();
  EXPECT_FALSE(Source().Loading());

  const auto passHalfAMinute = [&] {
    time.Advance(30s);
    Settle();
  };
  Disk::CreateFolder(shows.Path);  // A share is mounted there later.
  passHalfAMinute();
  EXPECT_FALSE(App->TryFind("Not connected"));
  shows.AddUniverses({"Alpha"});
  passHalfAMinute();
  EXPECT_EQ(Listed(), "Universes: Alpha");
}

TEST_F(StartPageSources, ASharedComputerForgetsTheBoardsOfAStickThatWasPulled) {
  const FilePath shared = SourceFolder{ApplicationData::SharedLocalFolder()}.Write("shared-pc");
  const Subscription afterwards([shared] { Disk::Delete(shared); });
  Start();
  const SourceFolder shows = AddShows();
  shows.AddUniverses({"Alpha"});
  Tap("Shows");
  Choose("Shows", "Refresh");
  EXPECT_EQ(Listed(), "Universes: Alpha");

  int refreshes = 0;
  const Subscription counting = Source().Refreshed.Subscribe([&] { ++refreshes; });
  std::promise<bool> answer;
  const auto wait = [late = answer.get_future().share()] { return late.get(); };
  EXPECT_THROW(WaitFor(AskDisk(shows.Path, wait, 0ms)), TimeoutException);
  WaitFor(Source().LookForFolderAsync());
  answer.set_value(true);
  Settle();
  EXPECT_EQ(refreshes, 0) << "a share may only be slow";

  Disk::Delete(shows.Path);
  WaitFor(Source().LookForFolderAsync());
  App->Find("Not connected");
  EXPECT_EQ(Listed(), "");
}

TEST_F(StartPageSources, WhatADiskShowsOnlyOnceItIsAwakeComesByItself) {
  ManualClock time;
  Start();
  App->Find("There are no universes here yet.");
  Documents.AddUniverses({"Alpha"});
  time.Advance(30s);
  Settle();
  EXPECT_EQ(Listed(), "Universes: Alpha");
}

TEST_F(StartPageSources, ASlowSourceAppliesItsSettingsOnlyWhileSelectedAndARefreshSupersedesItsLoad) {
  Elsewhere.Write("Kovalis/_settings.json", R"({"kova": {"start": {"ui": {"hideLogo": true}}}})");
  Elsewhere.MakeFolder("Kovalis/Alpha");
  Start();
  SlowCloud& cloud = addCloud();
  ASSERT_EQ(Source().Name(), "R&D");
  const Task<> refresh = Source().RefreshCoreAsync();
  Tap("Documents");

  cloud.Root.SetResult(Elsewhere.Folder());
  WaitFor(refresh);
  EXPECT_FALSE(Page().AppLogoDisabled());
  Tap("R&D");
  EXPECT_TRUE(Page().AppLogoDisabled());
  EXPECT_EQ(Listed(), "Universes: Alpha");
}

TEST_F(StartPageSources, ACloudResumesItsUpdateAndRepeatsItWholeAfterASuccess) {
  Start();
  SlowCloud& cloud = addCloud();
  cloud.Root.SetResult(Elsewhere.Folder());
  Tap("The update failed");

  Elsewhere.MakeFolder("Kovalis/Alpha");
  cloud.End = BackgroundUpdateEndStatus::Warn;
  Tap("Refresh");
  App->Find("Missing some files.");
  EXPECT_EQ(Listed(), "Universes: Alpha");
  App->SavePicture("start-cloud");
  Tap("Refresh");
  Settle();
  using enum SourceCacheUpdateMode;
  EXPECT_THAT(cloud.Modes, ElementsAre(Resume, Auto, FullUpdate));
}

TEST_F(StartPageSources, ACloudSaysThatItsSignInHasEndedAndOffersIt) {
  Start();
  SlowCloud& cloud = addCloud();
  Elsewhere.MakeFolder("Kovalis/Alpha");
  cloud.Root.SetResult(Elsewhere.Folder());
  Settle();
  EXPECT_FALSE(cloud.MayAskToSignIn);
  cloud.IsSignedOut = true;
  cloud.NeedsSignInChanged.Raise();
  App->Find("You aren’t signed in to this location any more.");
  App->SavePicture("start-signed-out");
  Tap("Sign in");
  Settle();
  EXPECT_TRUE(cloud.MayAskToSignIn);
}

TEST_F(StartPageSources, AKioskOffersTheSignInThatItsContentWaitsFor) {
  Start();
  SlowCloud& cloud = addCloud();
  cloud.IsSignedOut = true;
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  Elsewhere.MakeFolder("Kovalis");
  cloud.Root.SetResult(Elsewhere.Folder());
  App->Find("You aren’t signed in to this location any more.");
}

TEST_F(StartPageSources, AChannelIsSharedByALinkThatKeepsItsNamesApart) {
  Start(R"("start": {"sources": {"shareHost": "example.org"}})");
  addCloud().Root.SetResult(nullptr);
  const auto mail = [](int index) {
    return QUrlQuery(Resolve<FakeLauncher>()->Launched.value(index)).queryItemValue("body", QUrl::FullyDecoded);
  };
  Choose("R&D", "Share");
  EXPECT_TRUE(mail(0).contains(
      "https://example.org/kova/sharesource?path=Test.Cloud/x%7Cteamschannel&category=A%3DB&name=R%26D"))
      << mail(0);
  Res::SetCurrentCulture("fr-FR");
  Choose("R&D", "Partager");
  EXPECT_TRUE(mail(1).startsWith("Bonjour")) << mail(1);
}

TEST_F(StartPageSources, InstalledSamplesAppearAmongTheDocuments) {
  Elsewhere.Write("DemoContents/en/Demo tour/a.txt");
  Ioc::Instance().RegisterInstance(
      std::make_shared<AppStorageService>(Core::UI::DefaultStorageSettings, FilePath(), Elsewhere.Path()));
  Start();
  WaitFor(Source().InstallDemoContentCommand()->ExecuteAsync());
  EXPECT_EQ(Listed(), "Universes: Demo tour");
}

TEST_F(StartPageSources, AnotherAccountNeverShowsThePictureOfTheOneBefore) {
  const auto accounts = std::make_shared<Accounts>();
  Ioc::Instance().RegisterInstance<IMicrosoftAccountsService>(accounts);
  Start();
  App->Find("Ann");
  WaitUntil([&] { return !Page().Account()->Picture().IsEmpty(); });

  accounts->Current = {.UserName = "bob@example.org"};
  accounts->Picture.clear();
  accounts->AccountAdded.Raise(*accounts->Current);
  App->Find("bob@example.org");
  EXPECT_TRUE(Page().Account()->Picture().IsEmpty());
}

TEST_F(StartPageSources, ASharedComputerForgetsWhoHasLeftIt) {
  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  Disk::WriteSafely(shared, QByteArrayView());
  const Subscription afterwards([shared] { Disk::Delete(shared); });
  const auto accounts = std::make_shared<Accounts>();
  Ioc::Instance().RegisterInstance<IMicrosoftAccountsService>(accounts);
  ManualClock time;
  Start();
  for (const QPointF place : {QPointF(600, 300), QPointF(610, 300)}) {
    time.Advance(9min);
    App->Find("Ann");
    App->MouseMove(place);
  }
  time.Advance(10min);
  EXPECT_FALSE(App->TryFind("Ann"));

  const auto clipboard = Resolve<Platform::Clipboard>();
  auto copied = std::make_unique<QMimeData>();
  copied->setText("What Ann has copied");
  clipboard->SetContent(std::move(copied));
  App->Tap("Settings");
  App->WaitForPage<UI::SettingsPageViewModel>();
  EXPECT_EQ(clipboard->Content()->text(), "");

  accounts->Current = {.DisplayName = "Bob"};
  App.reset();
  EXPECT_FALSE(accounts->Current) << "with the program";
}

}  // namespace
}  // namespace Ivra::Testing
