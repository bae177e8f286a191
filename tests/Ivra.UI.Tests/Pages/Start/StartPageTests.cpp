#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "StartPageFixture.h"
#include "Support/Project/SaveAsSomebodyElse.h"
#include "Support/UI/HeldText.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre, testing::IsEmpty;

// Universes.

TEST_F(StartPage, OfTwoTapsOneOpensABoard) {
  Documents.AddUniverses({"Alpha", "Beta"});
  Start();
  const auto tiles = Source().UniverseEntries();
  const auto keptAlive = App->Page<UI::StartPageViewModel>();
  Tap("Beta");
  tiles[0]->Open();

  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Resolve<AppService>()->CurrentProject()->UniverseInfo()->Name(), "Beta");
  EXPECT_EQ(App->Log().filter("Open new project").size(), 1);
}

TEST_F(StartPage, AFirstRunWithoutDocumentsOffersAnEmptyProject) {
  Start();
  App->Find("There are no universes here yet.");
  App->SavePicture("start-empty");
  EXPECT_THAT(SourceNames(), ElementsAre("Documents"));
  EXPECT_THAT(App->Troubles(), IsEmpty());
  Tap("Empty project");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Resolve<AppService>()->CurrentProject()->UniverseInfo()->UId(), "Local//_emptyUniverse");
}

TEST_F(StartPage, WhatAFingerHasTouchedIsNotHovered) {
  Start();
  Tap("Open");
  for (int frame = 0; frame < 2; ++frame) WaitFor(App->Shell().NextFrameAsync());
  EXPECT_EQ(App->Find("Open")->property("hovered"), QVariant(false));
}

TEST_F(StartPage, ALongListBeginsAtItsTopAndMakesOnlyWhatShows) {
  for (int i = 100; i < 200; ++i) Documents.AddUniverses({QString::number(i)});
  Start();
  const QPointF first = At("100");
  EXPECT_EQ(App->Find("emptyButton")->mapToScene({}).y(), 180);
  EXPECT_FALSE(App->TryFind("199"));

  WaitUntil([&] {  // A busy machine makes a fling slower, and so shorter.
    App->Drag({first.x(), 1050}, {first.x(), 50});
    return App->TryFind("199") != nullptr;
  });
  EXPECT_FALSE(Resolve<AppService>()->CurrentProject());
}

TEST_F(StartPage, CategoriesGoByTheirWholePath) {
  Documents.AddUniverses(
      {"zoo", "Alpha", "_hidden", "_emptyUniverse", "Écoles, 2024, Law", "Sales, 2024, Q1", "Sales, Kit"});
  Start();
  EXPECT_EQ(Listed(), "Universes: Alpha zoo; Categories: Écoles(1) Sales(2)");
  Tap("Sales");
  EXPECT_EQ(Listed(), "Universes: Kit; Categories: 2024(1)");
  App->SavePicture("start-category");
  Tap("2024");
  EXPECT_EQ(Listed(), "Universes: Q1");
  Tap("Back");
  EXPECT_EQ(Listed(), "Universes: Kit; Categories: 2024(1)");

  AddShows();
  App->Key(Qt::Key_PageDown);
  App->Key(Qt::Key_PageDown);
  EXPECT_EQ(Source().Name(), "Shows");
  App->Key(Qt::Key_PageUp);
  EXPECT_EQ(Listed(), "Universes: Alpha zoo; Categories: Écoles(1) Sales(2)");
}

TEST_F(StartPage, DeletingAUniverseShowsItsPathAndTakesItsProjectsAlong) {
  Documents.AddUniverses({"Sales, Kit"});
  Documents.AddProject("Sales, 2024, Q1", {.Name = "Pitch"});
  Start();
  WaitFor(Source().EnsureProjectsLoadedAsync());
  Tap("Sales");
  Tap("2024");
  const FilePath folder = Documents.Path / "Sales, 2024, Q1";

  App->Press(0, At("Q1"));
  App->Find("Delete");
  App->Lift(0);
  Tap("Delete");
  App->SavePicture("start-delete");
  App->Find(folder.ToString());
  App->Key(Qt::Key_Escape);
  Settle();
  ASSERT_TRUE(Disk::Exists(folder));

  App->Find("Q1")->forceActiveFocus();
  App->Key(Qt::Key_Menu);
  Tap("Delete");
  App->Find(folder.ToString());
  Tap("Delete");
  EXPECT_EQ(Listed(), "Universes: Kit");
  EXPECT_FALSE(Disk::Exists(folder));
  Tap("Open");
  App->Find("Projects that you save appear here.");
}

TEST_F(StartPage, TheDocumentsBringTheirSettingsLookAndTileSizes) {
  Documents.AddUniverses({"Alpha"});
  Documents.Write("_settings.json",
                  R"({"kova": {"start": {"projects": {"new": {"emptyUniverse": {"name": "Blank"}}}}}})");
  Documents.Write("_meta.txt", "themeColor = #FFE000\nstart.universe.tileHeigth = 200");
  Start();
  App->Find("Blank");
  EXPECT_EQ(App->Find("Alpha")->size(), QSizeF(140, 200));
  EXPECT_NE(App->Shell().CurrentTheme(), Theme());
  App->SavePicture("start-yellow");
}

TEST_F(StartPage, TellsOfSettingsThatCannotBeRead) {
  Documents.AddUniverses({"Alpha"});
  Documents.Write("_settings.json", "{\n\"kova\": 1,\n}");
  Start();
  WaitUntil([] { return Resolve<UI::NoticeService>()->Message().contains("_settings.json” cannot be read"); });
  App->SavePicture("start-damaged-settings");
  Tap("Alpha");
  App->WaitForPage<UI::ProjectPageViewModel>();
  EXPECT_EQ(Resolve<UI::NoticeService>()->Message(), "");
}

TEST_F(StartPage, ASelectorThatCannotBeReadGivesWayToTheTiles) {
  struct Reader final : Sdk::IUniverseSelectorExtension {
    void Setup(const std::shared_ptr<Core::Resource>&) override {}
    Task<> PrepareAsync() override { throw Exception("It is broken."); }
  };
  struct View final : QObject, Sdk::IUniverseSelectorView {
    void Initialize(const std::shared_ptr<Core::UniverseSelector>&) override {}
  };
  Start();
  const auto kind = std::make_shared<Sdk::UniverseSelectorExtensionInfo>();
  kind->ResourceIdentifiers = {{"pdf", ResourceStoreType::File}};
  kind->SetUniverseSelector<Reader, View>("qrc:/Selector.qml");
  Resolve<Core::ResourceService>()->RegisterUniverseSelectorInfo(kind);
  Documents.AddUniverses({"Alpha"});
  Documents.Write("_universeSelector.pdf", "no document");
  Tap("refreshButton");
  App->Find("Alpha");
  EXPECT_EQ(App->Troubles().filter("without their selector").size(), 1);
}

TEST_F(StartPage, AKioskHidesAllButItsUniversesAndF5StillLeadsToTheSettings) {
  Start(R"("kiosk": true)");
  Resolve<UI::StartPageExtensions>()->CreateUniverse = [](auto) { return CompletedTask(); };
  Documents.AddUniverses({"Alpha"});  // At the start, it would have been opened at once.
  App->Shell().NavigateTo<UI::SetupLoadingPageViewModel>();
  App->Shell().NavigateTo<UI::StartPageViewModel>();
  App->Find("Alpha");
  App->SavePicture("start-kiosk");
  for (const char* hidden : {"New", "Open", "Empty project", "New universe", "Documents", "Settings"})
    EXPECT_FALSE(App->TryFind(hidden)) << hidden;
  EXPECT_TRUE(Source().Universes()->HasSingleKioskUniverse());

  App->Press(0, At("settingsShortcut"));
  App->Find("Settings");  // Staff hold the corner.
  App->Lift(0);
  App->Key(Qt::Key_F5);
  App->Find("kioskSwitch");
}

TEST_F(StartPage, AViewerAndTheTilesTakeTurnsAndOneThatFailsGivesWay) {
  Documents.AddUniverses({"Alpha"});
  Start(R"("start": {"ui": {"mode": 1}})");
  App->Find("Alpha");
  EXPECT_FALSE(App->TryFind("moreActionsButton"));

  QString view = Elsewhere.Write("Map.qml", "import QtQuick\nItem { objectName: 'map' }").ToUrl().toString();
  Resolve<UI::StartPageExtensions>()->Viewers[StartPageMode::Map] = [&](auto) {
    return Framework::UI::HostedView{view, {}};
  };
  Tap("refreshButton");
  App->Find("map");
  Settle();
  Tap("moreActionsButton");
  Tap("Show the tiles");
  App->Find("Alpha");
  EXPECT_FALSE(App->TryFind("map"));

  view = "qrc:/Missing.qml";
  Tap("moreActionsButton");
  Tap("Hide the tiles");
  WaitUntil([&] { return !Page().HasViewer(); });
  App->Find("Alpha");
}

TEST_F(StartPage, AViewerThatFailsLaterGivesWayOnlyWhileItIsShown) {
  struct FailingViewer final : Framework::ObservableObject, UI::IUniversesViewer {
    bool GoBack() override { return false; }
  };
  Documents.AddUniverses({"Alpha"});
  Start(R"("start": {"ui": {"mode": 1}})");
  const SourceFolder shows = AddShows();
  shows.AddUniverses({"Beta"});
  const QString view = Elsewhere.Write("Map.qml", "import QtQuick\nItem { property var viewModel }").ToUrl().toString();
  std::vector<std::shared_ptr<FailingViewer>> made;
  Resolve<UI::StartPageExtensions>()->Viewers[StartPageMode::Map] = [&](auto) {
    return Framework::UI::HostedView{view, made.emplace_back(MakeShared<FailingViewer>())};
  };
  Tap("refreshButton");
  WaitUntil([&] { return made.size() == 1; });
  Tap("Shows");
  WaitUntil([&] { return made.size() == 2; });

  made[0]->Failed.Raise();
  EXPECT_TRUE(Page().HasViewer());
  made[1]->Failed.Raise();
  EXPECT_FALSE(Page().HasViewer());
  App->Find("Beta");
}

// Projects.

TEST_F(StartPage, ProjectsAreSearchedRenamedAndDeleted) {
  Documents.AddProject("Alpha", {.Name = "Pitch"});
  Documents.AddProject("_emptyUniverse", {.Name = "Pitfalls"}, 1);
  const FilePath budget = Documents.AddProject("Alpha", {.Name = "Budget"}, 1);
  Start();
  Tap("Open");
  ASSERT_EQ(Listed(), "Today: Pitch; Yesterday: Pitfalls Budget");

  Tap("Search");
  App->Type("PIT");
  App->SavePicture("start-search");
  EXPECT_EQ(Listed(), "Today: Pitch; Yesterday: Pitfalls Budget");
  App->Key(Qt::Key_Return);
  EXPECT_EQ(Listed(), "Results for “PIT”: Pitch Pitfalls");

  Choose("Pitch", "Delete");
  App->Find("Delete this project for good?");
  Tap("Delete");
  EXPECT_EQ(Listed(), "Results for “PIT”: Pitfalls");

  Tap("End the search");
  Settle();
  Choose("Budget", "Rename");
  App->Find("Rename the project");
  App->Type("Costs");
  App->Key(Qt::Key_Return);
  Settle();
  Page().SetSortByIndex(int(UI::SortByEnum::Name));
  EXPECT_EQ(Listed(), ": Costs Pitfalls");
  EXPECT_FALSE(Disk::Exists(budget));
}

TEST_F(StartPage, ADeleteLeavesWhatSomebodyElseHasSavedSinceAndListsItAnew) {
  const FilePath pitch = Documents.AddProject("Alpha", {.Name = "Pitch"});
  Start();
  Tap("Open");
  ASSERT_EQ(Listed(), "Today: Pitch");
  SaveAsSomebodyElse(pitch, /*isMadeFromIt=*/false);
  Documents.AddProject("Alpha", {.Name = "Budget"});

  Choose("Pitch", "Delete");
  Tap("Delete");
  App->Find("Somebody else has just saved this project. Try again.");
  App->SavePicture("start-delete-changed");
  EXPECT_TRUE(Disk::Exists(pitch));
  Tap("Close");
  EXPECT_EQ(Listed(), "Today: Pitch Budget");
  Choose("Pitch", "Delete");
  Tap("Delete");
  EXPECT_EQ(Listed(), "Today: Budget");
  EXPECT_FALSE(Disk::Exists(pitch));
}

TEST_F(StartPage, ARenameFollowsASaveButLeavesAnotherProjectThatHasThePlaceByNow) {
  const FilePath pitch = Documents.AddProject("Alpha", {.Name = "Pitch"});
  Start();
  Tap("Open");
  ASSERT_EQ(Listed(), "Today: Pitch");
  const auto rename = [&] {
    Choose("Pitch", "Rename");
    App->Find("Rename the project");
    App->Type("Costs");
    App->Key(Qt::Key_Return);
  };
  SaveAsSomebodyElse(pitch, /*isMadeFromIt=*/false);
  rename();
  App->Find("Somebody else has just saved this project. Try again.");
  Tap("Close");
  EXPECT_EQ(Listed(), "Today: Pitch");

  SaveAsSomebodyElse(pitch);
  rename();
  Settle();
  EXPECT_EQ(Listed(), "Today: Costs");
}

TEST_F(StartPage, ALocationTakesProjectsAgainAfterASaveThatHasMissedOneOfItsUniverses) {
  Start();
  const SourceFolder shows = AddShows();
  shows.AddUniverses({"Alpha", "Beta"});
  App->Key(Qt::Key_PageDown);
  ASSERT_EQ(Source().Name(), "Shows");
  const auto source = std::dynamic_pointer_cast<Core::UI::LocalUniverseSource>(Source().MainSource());
  const auto universe = WaitFor(source->GetUniverseAsync("Alpha"));
  Disk::Move(shows.Path / "Alpha", shows.Path / "Away", Disk::IfTaken::Fail);
  WaitFor(source->LookAtDiskAsync(universe));
  EXPECT_FALSE(Source().NewEmptyProjectCommand()->Enabled());
  WaitFor(Source().LookForFolderAsync());
  EXPECT_TRUE(Source().NewEmptyProjectCommand()->Enabled());
}

TEST_F(StartPage, ATapOnASuggestionMeansThatOneAlsoWhileAWordIsBeingConverted) {
  for (const char* name : {"Paris", "Pitch", "Pitfalls"}) Documents.AddProject("Alpha", {.Name = name});
  Start();
  Tap("Open");
  Tap("Search");
  Tap("P");  // On the keyboard on the screen, which stands clear of the suggestions.
  App->SavePicture("start-suggestions");
  const auto rest = HoldBack("it");
  Tap("Pitch");
  EXPECT_EQ(Listed(), "Results for “Pitch”: Pitch");
}

TEST_F(StartPage, AuthorsAreGroupedOnceReadAndTheFilterHoldsForEverySource) {
  const Sdk::UserInfos zoe{{"account", {"zoe@example.org", "Zoe"}}}, ann{{"account", {"ann@example.org", "Ann"}}};
  Documents.AddProject("Alpha", {.Name = "A", .CreatedBy = zoe});
  Documents.AddProject("Alpha", {.Name = "B", .CreatedBy = ann});
  Start();
  AddShows().AddProject("Beta", {.Name = "C", .CreatedBy = zoe});
  Page().SetSortByIndex(int(UI::SortByEnum::CreationAuthor));
  Tap("Open");
  EXPECT_EQ(Listed(), "Ann: B; Zoe: A");

  Tap("Author");
  Tap("Me");
  Tap("Shows");
  App->Find("No project matches this filter.");
}

TEST_F(StartPage, AProjectThatCannotOpenSaysWhy) {
  Documents.Write("Alpha/_projects/Torn/Torn.kova", "rubbish");
  Documents.AddProject("Alpha", {.AppVersion = {9, 8, 7}, .FileVersion = 99, .Name = "Future"});
  Start();
  Tap("Open");
  for (const auto& [name, reason] :
       {std::pair{"Torn", "This project can’t be read."},
        {"Future", "This project was created with version 9.8.7 of Kovalis and cannot be opened."}}) {
    Tap(name);
    App->Find(reason);
    Tap("Close");
    Settle();
  }
  EXPECT_FALSE(Resolve<AppService>()->CurrentProject());
}

TEST_F(StartPage, BackFromAProjectItsSourceAndAnOfferedTabAreShown) {
  Start();
  const SourceFolder shows = AddShows();
  shows.AddProject("Beta", {.Name = "Pitch"});
  Tap("Shows");
  Tap("Open");
  for (const bool hidesOpen : {false, true}) {
    Tap("Pitch");
    App->WaitForPage<UI::ProjectPageViewModel>();
    if (hidesOpen) shows.Write("_settings.json", R"({"kova": {"start": {"projects": {"open": {"hide": true}}}}})");
    Resolve<AppService>()->RequestCloseProject();
    EXPECT_EQ(Source().Name(), "Shows");
    EXPECT_EQ(Listed(), hidesOpen ? "Universes: Beta" : "Today: Pitch");
  }
}

TEST_F(StartPage, BackFromTheEditorTheSourceOfItsUniverseIsShown) {
  Start();
  Resolve<UI::StartPageExtensions>()->EditUniverse = [this](auto) {
    App->Shell().NavigateTo<UI::SettingsPageViewModel>();  // In place of the editor.
    return CompletedTask();
  };
  AddShows().AddUniverses({"Beta"});
  Tap("Shows");
  Choose("Beta", "Edit");
  App->WaitForPage<UI::SettingsPageViewModel>();
  App->Shell().GoBack();
  EXPECT_EQ(Listed(), "Universes: Beta");
}

TEST_F(StartPage, OnASmallScreenNoButtonCoversAnother) {
  const QLocale before;
  QLocale::setDefault(QLocale("fr"));  // With longer words.
  App.emplace(AppOptions{.Size = {800, 600}});
  App->WaitForPage<UI::StartPageViewModel>();
  App->SavePicture("start-small");
  const auto placeOf = [&](const QString& name) {
    const QQuickItem* button = App->Find(name);
    return button->mapRectToScene(button->boundingRect());
  };
  const QRectF refresh = placeOf("refreshButton");
  for (const char* other : {"StartPage.Open", "Shell.EnterFullscreen"})
    EXPECT_FALSE(refresh.intersects(placeOf(Res::Get(other)))) << other;
  QLocale::setDefault(before);
}

TEST_F(StartPage, TheRatingPromptComesAfterAProjectAndHeedsTheAnswer) {
  const ApplicationDataContainer values("RoamingSettings");
  values.SetValue("numberOfLaunchesKey", 30);
  values.SetValue("lastReviewDateTimeOffsetKey", ToJson(QDateTime::currentDateTime().addDays(-30)));
  const auto store =
      std::make_shared<MicrosoftStoreService>([] { return TaskFromResult(RateAndReviewStatus::Succeeded); });
  Ioc::Instance().RegisterInstance(store);
  Start();
  EXPECT_FALSE(App->TryFind("Rate"));
  Tap("Empty project");
  App->WaitForPage<UI::ProjectPageViewModel>();
  Resolve<AppService>()->RequestCloseProject();
  Tap("Rate");
  WaitUntil([&] { return store->HasAlreadyRatedTheApp(); });
}

}  // namespace
}  // namespace Ivra::Testing
