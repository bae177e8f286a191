#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Resources/Resource.h"
#include "ProjectPageTest.h"
#include "Support/ManualClock.h"

namespace Ivra::UI {
namespace {

using namespace Testing;

class BottomBar : public ProjectPageTest {
 protected:
  BottomBarViewModel& bar() { return *_app.Page().BottomBar(); }
  double padding() { return _app.Board().property("bottomPadding").toDouble(); }
  QStringList tabs() {
    QStringList titles;
    for (const auto& tab : bar().BottomActions().Snapshot()) titles << tab->Title() + (tab->IsSelected() ? "*" : "");
    return titles;
  }
};

TEST_F(BottomBar, OffersWhatSettingsAndUniverseAllow) {
  const struct {
    const char* Settings;
    const char* Metadata;
    QStringList Tabs;
  } cases[] = {
      {"{}", "{}", {"Universe*", "Selection", "Imported", "History"}},
      {R"({"disableSelection": true})", R"({"noHistory": true})", {"Universe*", "Imported"}},
      {R"({"disableSelection": true, "disableHistory": true})", R"({"noImported": true})", {"Universe"}},
  };
  for (const auto& c : cases) {
    setWorkspaceSettings(QString(R"({"ui": %1})").arg(c.Settings));
    _app.Project.Write("_meta.json", c.Metadata);
    _app.Open();
    EXPECT_EQ(tabs(), c.Tabs) << c.Settings;
    _app.Find("Harbour");
  }
}

TEST_F(BottomBar, StartsCompactWithoutLinksAndGivesItsRoomToTheBoard) {
  service().OpenNewProject();
  _app.OpenCurrent();
  EXPECT_EQ(tabs(), QStringList({"Selection*", "Imported", "History"}));
  EXPECT_EQ(padding(), 24);
  tap("Show the bar");
  EXPECT_EQ(padding(), 184);
  _app.Find("Add items to the selection from their menu.");
  EXPECT_FALSE(_app.Find("Share the selection")->isEnabled());

  _app.Project.Write("_meta.json", R"({"hideBottomBar": true})");
  _app.Open();
  EXPECT_EQ(padding(), 184);
  tap("Hide the bar");
  EXPECT_EQ(padding(), 0);
  service().ShowBottomBar(BottomBarPanel::History);
  _app.Find("Items that you close are kept here until the project closes.");
}

TEST_F(BottomBar, RestsInAWindowThatIsNarrowWhileAllScreensAreOff) {
  _app.Open();
  _app.Window().setMinimumSize({});
  _app.Window().resize(64, 720);
  WaitUntil([&] { return _app.Window().width() == 64; });
  for (int frame = 0; frame < 3; ++frame) WaitFor(_app.Shell().NextFrameAsync());  // A scrolling row would complain.
}

TEST_F(BottomBar, ATileOpensItsItemWhichTheHistoryAndTheSelectionBringBack) {
  const auto project = _app.Open().Project();
  tap("Tower");
  ASSERT_EQ(project->Workspace().Count(), 1);
  const auto shown = project->Workspace()[0];
  const auto instance = shown->Instance();
  EXPECT_GT(shown->ShowSource().value().RelativePosition.y(), 0.8) << "It grows out of its tile.";
  _app.ItemOf(*shown);
  instance->SetName("Marked");
  instance->Data().SetValue("text", QString("Higher?"));
  WaitFor(service().CloseItemInstanceAsync(shown));

  tap("History");
  tap("Marked");
  ASSERT_EQ(project->Workspace().Count(), 1);
  EXPECT_EQ(project->Workspace()[0]->Instance(), instance);
  EXPECT_EQ(project->Workspace()[0]->ShowSource().value().Source, InitialStateSource::History);

  WaitFor(service().AddItemInstanceToFavoritesAsync(project->Workspace()[0]));
  tap("Selection");
  EXPECT_TRUE(_app.Find("Share the selection")->isEnabled());
  _app.SavePicture("selection");
  tap("Remove Marked");
  EXPECT_TRUE(project->Favorites().IsEmpty());
}

TEST_F(BottomBar, TheHistoryAsksBeforeItDropsWhatPeopleWrote) {
  const auto project = Core::UI::Project::From(_app.Open().Project());
  const auto closed = [&](const char* file) {
    const auto instance = project->CreateInstance(_app.Project.Find(file));
    instance->Data().SetValue("text", QString("Higher?"));
    project->AddToHistory(instance);
    return instance;
  };
  const auto tower = closed("Tower.png"), harbour = closed("Harbour.png");
  project->AddToFavorites(harbour);
  tap("History");
  tap("Remove Tower");
  _app.SavePicture("delete-work");
  tap("Cancel");
  EXPECT_EQ(project->History().Count(), 2);
  tap("Remove Tower");
  tap("Delete");
  EXPECT_EQ(project->History().Count(), 1);
  EXPECT_FALSE(tower->Project());

  WaitUntil([&] {  // The tile has just slid to another place.
    tap("Remove Harbour");
    return project->History().IsEmpty();
  });
  EXPECT_TRUE(harbour->Project()) << "The selection has it, too, so nobody is asked.";
}

TEST_F(BottomBar, AnImportedItemIsRemovedOnlyOnceItIsOffTheBoard) {
  const auto project = _app.Open().Project();
  tap("Imported");
  service().ImportStoreItem(_app.Project.Find("Tower.png")->Resource()->StoreItem);
  WaitUntil([&] { return _app.Property("Tower", "hasPicture").toBool(); });

  tap("Remove Tower");
  _app.Find("This item is on the board. Close it there, then remove it.");
  _app.SavePicture("imported");
  EXPECT_EQ(project->ImportedItems().Count(), 1);

  const auto tower = project->Workspace()[0]->Instance();
  tower->Data().SetValue("text", QString("Written on it"));
  Core::UI::Project::From(project)->AddToFavorites(tower);
  WaitFor(service().CloseItemInstanceAsync(project->Workspace()[0]));
  tap("Remove Tower");
  _app.Find("This item is in the selection. Remove it there first.");
  service().RemoveItemInstanceFromFavorites(tower);
  tap("Remove Tower");
  _app.Find("This item, or what it lies on, is in the history, and people have worked on it. Remove it there first.");
  EXPECT_EQ(project->ImportedItems().Count(), 1);

  tower->Data().Remove("text");
  tap("Remove Tower");
  EXPECT_TRUE(project->ImportedItems().IsEmpty());
}

TEST_F(BottomBar, WhatTheAudienceSentIsNotRemovedWithoutAQuestion) {
  const auto project = Core::UI::Project::From(_app.Open().Project());
  tap("Imported");
  const auto item = project->Imported().CreateFileImportItem(_app.Project.Find("Tower.png")->Resource()->File());
  const QString name = QString("Tower ").repeated(500).trimmed();  // A stranger's choice must hide no button.
  item->Metadata().SetValue("name", name);
  item->Metadata().SetValue("origin.sender", QString("Ada"));
  WaitFor(item->EnsureLoadedAsync());
  tap("Remove " + name);
  _app.SavePicture("delete-sent");
  ASSERT_EQ(project->ImportedItems().Count(), 1);
  tap("Cancel");
  EXPECT_EQ(project->ImportedItems().Count(), 1);
  tap("Remove " + name);
  tap("Delete");
  EXPECT_TRUE(project->ImportedItems().IsEmpty());
}

TEST_F(BottomBar, ASecondTapDoesNothingToTheTileThatSlidUnderIt) {
  const QStringList files{"Fourth", "Third", "Second", "First"};
  for (const QString& name : files) _app.Project.Write(name + ".png", picture(Qt::gray));
  const auto project = _app.Open().Project();
  for (const QString& name : files) {
    const auto shown = service().ShowItem(_app.Project.Find(name + ".png"));
    _app.ItemOf(*shown);
    WaitFor(service().CloseItemInstanceAsync(shown));
  }
  const auto names = [&] {
    QStringList names;
    for (const auto& instance : project->History()) names << instance->Name();
    return names;
  };
  tap("History");
  const QPointF cross = atRest("Remove Second");
  _app.Tap(cross);
  WaitUntil([&] { return _app.CentreOf("Remove Third") == cross; });
  _app.Tap(cross);
  _app.Tap(cross + QPointF(-50, 50));  // Beside the cross, on the tile.
  EXPECT_EQ(names(), QStringList({"First", "Third", "Fourth"}));
  EXPECT_TRUE(project->Workspace().IsEmpty());

  _app.Tap(_app.CentreOf("Remove First"));  // It has not moved.
  EXPECT_EQ(names(), QStringList({"Third", "Fourth"}));
  WaitUntil([&] {  // Half a second later, Fourth itself is meant.
    _app.Tap(cross);
    return project->History().Count() == 1;
  });
}

TEST_F(BottomBar, ATapDoesNothingToATileThatSomebodyHasJustPutInItsWay) {
  const auto project = _app.Open().Project();
  const auto close = [&](const char* file) {
    const auto shown = service().ShowItem(_app.Project.Find(file));
    _app.ItemOf(*shown);
    WaitFor(service().CloseItemInstanceAsync(shown));
  };
  close("Tower.png");
  tap("History");
  const QPointF cross = atRest("Remove Tower");
  close("Harbour.png");
  WaitUntil([&] { return _app.CentreOf("Remove Harbour") == cross; });
  _app.Tap(cross);
  EXPECT_EQ(project->History().Count(), 2);
  WaitUntil([&] {
    _app.Tap(cross);
    return project->History().Count() == 1;
  });
}

TEST_F(BottomBar, AFavouriteIsCarriedToAnotherPlaceByALongPress) {
  const auto project = _app.Open().Project();
  for (const char* name : {"Tower", "Harbour"}) {
    const auto shown = service().ShowItem(_app.Project.Find(QString(name) + ".png"));
    WaitFor(service().AddItemInstanceToFavoritesAsync(shown));
  }
  tap("Selection");
  const auto order = [&] {
    QStringList names;
    for (const auto& instance : project->Favorites()) names << instance->Item()->Name();
    return names;
  };
  ASSERT_EQ(order(), QStringList({"Tower", "Harbour"}));

  const QPointF from = _app.CentreOf("Tower"), to = _app.CentreOf("Harbour");
  ManualClock clock;
  _app.Press(0, from);
  clock.Advance(600ms);
  _app.Slide({{0, to}});
  _app.SavePicture("carried");
  _app.Lift(0);
  EXPECT_EQ(order(), QStringList({"Harbour", "Tower"}));
  EXPECT_EQ(project->Workspace().Count(), 2) << "Letting go opens nothing.";
}

TEST_F(BottomBar, ShowsNeitherHiddenItemsNorLabelsThatAreToBeHidden) {
  _app.Project.Write("Harbour_meta.json", R"({"hidden": true})");
  _app.Project.Write("Tower_meta.json", R"({"hideLinkLabel": true, "subname": "North"})");
  _app.Open();

  const auto* links = bar().Current()->Links();
  ASSERT_EQ(links->Count(), 1);
  const auto& tile = dynamic_cast<BarLinkViewModel&>(*links->Get(0));
  WaitUntil([&] { return tile.HasPreview(); });
  EXPECT_EQ(tile.Name() + tile.Subname(), "");
}

TEST_F(BottomBar, LoadsPreviewsOnlyForTilesThatComeIntoView) {
  setWorkspaceSettings(R"({"disableBackgroundItemsPreparation": true})");
  for (int i = 100; i < 160; ++i) _app.Project.Write(QString("View %1.png").arg(i), picture(Qt::blue));
  _app.Open();
  const auto later = _app.Project.Find("View 115.png");
  _app.Find("Harbour");
  EXPECT_FALSE(later->Preview());

  _app.Press(0, {640, 300});  // Somebody else's finger.
  for (int swipes = 0; swipes < 2; ++swipes) _app.Drag({1200, 730}, {100, 730});
  _app.Lift(0);

  WaitUntil([&] { return later->Preview() != nullptr; });
  EXPECT_FALSE(_app.Project.Find("View 159.png")->Preview());
  EXPECT_TRUE(_app.Page().Project()->Workspace().IsEmpty()) << "A drag is no tap.";
}

}  // namespace
}  // namespace Ivra::UI
