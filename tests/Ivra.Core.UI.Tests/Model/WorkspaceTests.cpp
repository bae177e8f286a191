#include "../SampleProject.h"
#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;
using Workspace = SampleProject;

Ink::InkStroke stroke() { return {{{1, 1}, {50, 50}}, {}}; }

TEST_F(Workspace, AnInstanceOverridesItsItem) {
  project.Write("a_meta.json", R"({"orientation": 450})");
  const auto instance = project.Show("a.doc")->Instance();
  EXPECT_EQ(instance->Orientation(), 90);
  instance->Data().SetValue("orientation", -450);
  EXPECT_EQ(instance->Orientation(), -90);

  instance->SetName("Mine");
  EXPECT_EQ(instance->Name(), "Mine");
  instance->SetName("");
  EXPECT_EQ(instance->Name(), "a");
}

TEST_F(Workspace, ANewIdNeverEqualsAStoredOne) {
  const QString last = project->CreateInstance(paper())->Id();
  const QString next = last.left(4) + QString::number(last.mid(4).toInt() + 1);
  const auto stored = project->CreateInstance(paper(), {.Id = next.toUpper()});
  const auto fresh = project->CreateInstance(paper());

  EXPECT_NE(fresh->Id(), next);
  EXPECT_EQ(project->AllInstances().size(), 3u);
  EXPECT_EQ(project->TryGetItemInstance(next), stored);
}

TEST_F(Workspace, ChildrenFollowThePageOnceTheParentIsPrepared) {
  const auto host = project->CreateWorkspaceInstance(project.Find("a.doc"));
  const auto note = project->CreateItemInstance(paper(), host->Instance()->GetOrCreatePage("3"));
  host->ChangeCurrentPage("3");
  EXPECT_TRUE(host->Children().empty());

  WaitFor(WhenAll({host->PrepareAsync(), host->PrepareAsync()}));
  ASSERT_EQ(host->Children().size(), 1u);
  const auto child = WorkspaceItemInstance::From(host->Children()[0]);
  host->ChangeCurrentPage("0");
  EXPECT_TRUE(child->IsClosed());

  const auto shown = project->GetOrCreateWorkspaceInstance(note);
  EXPECT_EQ(host->CurrentPageId(), "3");
  EXPECT_EQ(shown->Parent(), host);
  EXPECT_EQ(project->Workspace().Count(), 1);
}

TEST_F(Workspace, AnItemHurriesOnceEachTimeItIsPutOnTheBoard) {
  project.Write("_background.doc");
  const auto host = project.Show("a.doc");
  const auto item = project.Find("b.doc");
  for (const int times : {1, 2}) {
    project.Show(item);
    EXPECT_EQ(item->Extension<Document>()->Hurries, times);
  }
  project->CreateItemInstance(item, host->Instance()->GetOrCreatePage("3"));
  host->ChangeCurrentPage("3");
  ASSERT_EQ(host->Children().size(), 1u);
  EXPECT_EQ(item->Extension<Document>()->Hurries, 2) << "by a page that was turned";
  EXPECT_EQ(project->BackgroundItemInstance()->Item()->Extension<Document>()->Hurries, 0);
}

TEST_F(Workspace, AttachingMovesTheInstanceAndRefusesLoops) {
  const auto host = project.Show("a.doc"), note = project.Show(paper());
  project->AddToFavorites(note->Instance());
  project->AddToFavorites(note->Instance());
  note->AttachTo(host);

  EXPECT_EQ(note->Instance()->Parent(), host->Instance());
  EXPECT_THAT(project->Workspace().Snapshot(), ElementsAre(host));
  EXPECT_TRUE(project->Favorites().IsEmpty());
  EXPECT_THROW(project->AddToFavorites(note->Instance()), ArgumentException);
  EXPECT_THROW(host->AttachTo(note), InvalidOperationException);
  note->SetLastManipulated();
  EXPECT_TRUE(host->IsLastManipulated());

  note->Detach();
  EXPECT_THAT(project->Workspace().Snapshot(), ElementsAre(host, note));
  EXPECT_FALSE(host->Instance()->HasAttachedItems());
  EXPECT_EQ(project->RootInstances().size(), 2u);
}

TEST_F(Workspace, ADuplicateSharesNothingButItsItem) {
  const auto host = project.Show("a.doc", {{"zoom", 2}});
  const auto note = project.Show(paper());
  note->AttachTo(host);
  WaitFor(note->Annotation()->AppendAsync(stroke()));
  host->ChangeCurrentPage("1")->Data().SetValue("seen", true);  // The note's ink is out of sight, and not serialised.

  const auto copy = WaitFor(project->DuplicateWorkspaceInstanceAsync(host));
  copy->Data().SetValue("zoom", 3);

  EXPECT_EQ(host->Data().GetValue<int>("zoom"), 2);
  EXPECT_EQ(copy->CurrentPageId(), "1");
  EXPECT_TRUE(copy->CurrentPage()->Data().GetValue<bool>("seen"));
  const ItemInstances attached = copy->Instance()->AllInstances();
  ASSERT_EQ(attached.size(), 1u);
  EXPECT_NE(attached[0]->Id(), note->Id());
  EXPECT_TRUE(attached[0]->HasAnnotation());
}

TEST_F(Workspace, TheHistoryKeepsWhatIsWorthKeeping) {
  const auto folder = std::make_shared<Sdk::ItemExtensionInfo>();
  folder->Id = Sdk::CoreItemExtensionInfos::Folder;
  folder->SetExtension<Document>();
  project.Write("torn.doc");
  project.Write("torn_meta.json", R"({"fails": true})");
  const struct {
    const char* Why;
    std::shared_ptr<Core::Item> Item;
    JsonObject Data;
    bool IsFavorite, IsKept;
  } cases[] = {
      {"a document", project.Find("a.doc"), {}, false, true},
      {"a folder", OpenProject::MakeItem(folder), {}, false, false},
      {"a failure", project.Find("torn.doc"), {}, false, false},
      {"blank paper", paper(), {{"board", JsonObject{{"position", "here"}}}}, false, false},
      {"written paper", paper(), {{"text", "milk"}}, false, true},
      {"blank, but a favourite", paper(), {}, true, true},
  };
  for (const auto& c : cases) {
    const auto shown = project.Show(c.Item, c.Data);
    if (c.IsFavorite) project->AddToFavorites(shown->Instance());
    project->RemoveFromWorkspace(shown);
    EXPECT_EQ(project->History().IndexOf(shown->Instance()), c.IsKept ? 0 : -1) << c.Why;
    EXPECT_EQ(shown->Project() != nullptr, c.IsKept) << c.Why;
  }

  const auto again = project->GetOrCreateWorkspaceInstance(project.Find("a.doc"));
  EXPECT_FALSE(project->History().Contains(again->Instance()));
  EXPECT_EQ(project->AllInstances().size(), 3u);
}

TEST_F(Workspace, WhatLiesOnAnItemOutlivesItAlsoWhereThatShowsNothing) {
  project.Write("torn.doc");
  project.Write("torn_meta.json", R"({"fails": true})");
  const std::pair<const char*, std::function<void(const std::shared_ptr<ItemInstancePage>&)>> cases[] = {
      {"a note", [&](const auto& page) { project->CreateInstance(paper(), {}, page); }},
      {"ink", [](const auto& page) { WaitFor(page->Annotation()->AppendAsync(stroke())); }},
      {"data", [](const auto& page) { page->Data().SetValue("zoom", 2); }},
      {"an answer", [](const auto& page) { page->Parent()->Data().SetValue(ItemDataKeys::HoldsWork, true); }},
      {"the record of a missing note", [](const auto& page) { page->Missing.push_back({{"Id", "1"}}); }},
  };
  for (const auto& [what, put] : cases) {
    for (const bool isTorn : {true, false}) {
      const auto shown = project->CreateWorkspaceInstance(project.Find(isTorn ? "torn.doc" : "a.doc"));
      put(ItemInstance::From(shown->Instance())->GetOrCreatePage("0", {}, {}));
      if (isTorn) WaitFor(shown->PrepareAsync());
      project->RemoveFromWorkspace(shown);
      EXPECT_TRUE(project->History().Contains(shown->Instance())) << what << (isTorn ? ", torn" : ", still loading");
    }
  }
}

TEST_F(Workspace, AFavouriteListedTwiceEndsWithItsLastEntry) {
  project.Settings.DisableHistory = true;
  const auto shown = project.Show("a.doc");
  project->AddToFavorites(shown->Instance());
  project->AddToFavorites(shown->Instance());
  project->RemoveFromWorkspace(shown);
  EXPECT_TRUE(project->History().IsEmpty());

  project->RemoveFromFavorites(shown->Instance());
  EXPECT_EQ(project->AllInstances().size(), 1u);
  project->RemoveFromFavorites(shown->Instance());
  EXPECT_TRUE(project->AllInstances().empty());
}

// As after the next opening, which begins with an empty history.
TEST_F(Workspace, OfTheFavouritesThatLieNowhereElseTheWrittenOnesGoToTheHistory) {
  for (const bool isWritten : {true, false}) {
    const auto instance = project->CreateInstance(project.Find("a.doc"));
    if (isWritten) WaitFor(instance->GetOrCreatePage("0", {}, {})->Annotation()->AppendAsync(stroke()));
    project->AddToFavorites(instance);
    project->RemoveFromFavorites(instance);
    EXPECT_EQ(project->History().Contains(instance), isWritten);
    EXPECT_EQ(instance->Project() != nullptr, isWritten);
  }
}

TEST_F(Workspace, ServicesHearOnceOfEachDestroyedInstance) {
  const auto service = addService();
  const auto host = project.Show("a.doc"), note = project.Show(paper());
  note->AttachTo(host);
  project->RemoveFromWorkspace(host);
  project->RemoveFromWorkspace(host);
  project->OnItemRemoved(host->Item());
  ItemInstance::From(host->Instance())->Close();
  project.Show("b.doc");
  project.Close();

  EXPECT_THAT(service->Heard,
              ElementsAre("removed " + host->Id(), "destroyed " + note->Id(), "destroyed " + host->Id(), "exit"));
}

TEST_F(Workspace, AGhostLeavesItsSuccessorAlone) {
  const auto ghost = project.Show("a.doc");
  EXPECT_EQ(project->GetOrCreateWorkspaceInstance(ghost->Item()), ghost);
  ghost->GetOrCreateExtensionView();
  ghost->SetInteractionState({.IsInvisible = true});

  const auto successor = project->GetOrCreateWorkspaceInstance(ghost->Item());
  const auto view = std::static_pointer_cast<DocumentViewModel>(successor->GetOrCreateExtensionView());
  project->RemoveFromWorkspace(ghost);
  successor->Data().SetValue("zoom", 2);

  EXPECT_EQ(view->Changes, 1);
  EXPECT_THAT(project->Workspace().Snapshot(), ElementsAre(successor));
  EXPECT_TRUE(project->History().IsEmpty());
}

TEST_F(Workspace, AViewThatFailsLeavesAnErrorAndNoActions) {
  const auto shown = project.Show("a.doc", {{"breaksView", true}});
  EXPECT_EQ(shown->GetOrCreateExtensionView(), nullptr);
  EXPECT_EQ(shown->State(), ItemInstanceState::Error);
  EXPECT_TRUE(shown->ErrorDescription().endsWith(" : no view"));
  EXPECT_TRUE(shown->MenuActions().IsEmpty());
}

TEST_F(Workspace, ActionsAreOnePerKeyAndFollowTheMetadata) {
  struct Host final : Sdk::IActionHost {
    std::shared_ptr<IWorkspaceItemInstance> Shown;
    int Opened = 0;
    std::shared_ptr<IWorkspaceItemInstance> Instance() const override { return Shown; }
    void OpenMenu(const std::shared_ptr<MenuAction>&) override { ++Opened; }
    void GoBackOrCloseMenu() override {}
    void CloseMenu() override {}
  } host;
  project.Write("a_meta.json", R"({"actions": {"print": {"disabled": true, "location": "Shortcut"}}})");
  host.Shown = project.Show("a.doc");

  const auto print =
      host.Shown->EnsureAction("print", [](auto& action) { action.Children = {MakeShared<MenuAction>()}; });
  host.Shown->AddAction(MakeShared<MenuAction>("print"));
  EXPECT_EQ(host.Shown->EnsureAction("print", {}), print);
  EXPECT_EQ(host.Shown->MenuActions().Count(), 1);

  const Subscription hosted = print->Initialize(host);
  EXPECT_FALSE(print->IsActive());
  EXPECT_EQ(print->Location(), ActionLocation::Shortcut);
  print->Invoke();
  EXPECT_EQ(host.Opened, 1);
}

TEST_F(Workspace, InkIsInheritedUntilTheDefaultChanges) {
  const auto host = project.Show("a.doc"), note = project.Show(paper());
  note->AttachTo(host);
  host->SetCurrentInk({.InkColor = Ink::InkColor::Red});
  EXPECT_EQ(note->CurrentInk().InkColor, Ink::InkColor::Red);
  project->SetDefaultInk({.InkColor = Ink::InkColor::Blue});
  EXPECT_EQ(note->CurrentInk().InkColor, Ink::InkColor::Blue);
}

TEST_F(Workspace, LookingChangesNothing) {
  const auto host = project.Show("a.doc"), plain = project.Show("b.doc");
  project.Show(paper())->AttachTo(host);
  project->MarkUnmodified();

  const auto picture = WorkspaceItemInstance::Create(ItemInstance::From(host->Instance()), {}, true);
  EXPECT_TRUE(picture->Children().at(0)->RenderOnly());
  picture->Close();
  host->ChangeCurrentPage(host->CurrentPageId());
  EXPECT_EQ(plain->Instance()->FindPage(plain->CurrentPageId()), nullptr);
  WaitFor(project->EnsureWorkspaceDataIsUpToDateAsync());

  EXPECT_FALSE(project->ModifiedSinceLastSave());
  EXPECT_EQ(project->AllWorkspaceInstances().size(), 3u);
}

TEST_F(Workspace, AChangeMadeWhileWritingStaysUnsaved) {
  const auto host = project.Show("a.doc"), note = project.Show(paper());
  note->AttachTo(host);
  const auto page = note->CurrentPage();
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"project data", [&] { project->Data().SetValue("customer", "Ann"); }},
      {"instance data", [&] { note->Data().SetValue("text", "milk"); }},
      {"page data", [&] { page->Data().SetValue("seen", true); }},
      {"ink", [&] { WaitFor(page->Annotation()->AppendAsync(stroke())); }},
      {"a favourite", [&] { project->AddToFavorites(host->Instance()); }},
      {"a turned page", [&] { host->ChangeCurrentPage("1"); }},
      {"a closed item", [&] { project->RemoveFromWorkspace(host); }},
  };
  for (const auto& [what, change] : changes) {
    project.Save("saved", change);
    EXPECT_TRUE(project->ModifiedSinceLastSave()) << what;

    WaitFor(project->EnsureWorkspaceDataIsUpToDateAsync());
    const ProjectRevision revision = project->TakeRevision();
    EXPECT_TRUE(project->ModifiedSinceLastAutoBackup()) << what << ": the backup may yet fail";
    project->OnBackup(revision);
    EXPECT_FALSE(project->ModifiedSinceLastAutoBackup()) << what;
    EXPECT_TRUE(project->ModifiedSinceLastSave()) << what;

    project.Save();
    EXPECT_FALSE(project->ModifiedSinceLastSave()) << what;
  }
}

TEST_F(Workspace, IsReadRowByRow) {
  const struct {
    const char* Why;
    QStringList Positions;
    std::vector<size_t> Order;
    double ParentRatio = 16.0 / 9;
  } cases[] = {
      {"one uneven row", {"0.8x0.50:9x9:0.2:0", "0.2x0.56:9x9:0.2:0", "0.5x0.44:9x9:0.2:0"}, {1, 2, 0}},
      {"two rows", {"0.1x0.8:9x9:0.2:0", "0.9x0.2:9x9:0.2:0", "0.5x0.21:9x9:0.2:0"}, {2, 1, 0}},
      {"two rows that rise by more than a note",
       {"0.1x0.40:9x9:0.1:0", "0.3x0.33:9x9:0.1:0", "0.5x0.26:9x9:0.1:0", "0.7x0.19:9x9:0.1:0", "0.1x0.60:9x9:0.1:0",
        "0.3x0.53:9x9:0.1:0", "0.5x0.46:9x9:0.1:0", "0.7x0.39:9x9:0.1:0"},
       {0, 1, 2, 3, 4, 5, 6, 7}},
      {"two rows above a photo",
       {"0.5x0.75:9x6:0.4:0", "0.6x0.17:9x9:0.1:0", "0.4x0.14:9x9:0.1:0", "0.4x0.37:9x9:0.1:0", "0.6x0.36:9x9:0.1:0"},
       {2, 1, 3, 4, 0}},
      {"a high plan on the right of a log that is longer still",
       {"0.8x0.4:9x12:0.25:0", "0.1x0.1:9x9:0.1:0", "0.3x0.1:9x9:0.1:0", "0.1x0.35:9x9:0.1:0", "0.3x0.35:9x9:0.1:0",
        "0.1x0.6:9x9:0.1:0", "0.3x0.85:9x9:0.1:0"},
       {1, 2, 3, 4, 5, 6, 0}},
      {"a high plan on the left",
       {"0.8x0.1:9x9:0.1:0", "0.9x0.1:9x9:0.1:0", "0.8x0.35:9x9:0.1:0", "0.2x0.35:9x12:0.25:0"},
       {3, 0, 1, 2}},
      {"a high photo whose middle lies just above that of an uneven row",
       {"0.2x0.46:9x18:0.25:0", "0.9x0.50:9x9:0.1:0", "0.6x0.56:9x9:0.1:0", "0.6x0.25:9x9:0.1:0", "0.9x0.25:9x9:0.1:0"},
       {0, 3, 4, 2, 1}},
      {"a low film beside two high simulators, and notes below",
       {"0.85x0.18:11x6:0.29:0", "0.45x0.17:11x6:0.29:0", "0.12x0.2:16x9:0.16:0", "0.44x0.38:9x9:0.06:0",
        "0.52x0.4:9x9:0.06:0"},
       {2, 1, 0, 3, 4}},
      {"a row of pictures of many heights",
       {"0.10x0.22:3x4:0.094:0", "0.29x0.24:3x4:0.156:0", "0.48x0.24:3x4:0.125:0", "0.67x0.22:3x4:0.094:0",
        "0.85x0.21:3x4:0.125:0"},
       {0, 1, 2, 3, 4}},
      {"a row that falls below the start of the next",
       {"0.1x0.10:9x9:0.1:0", "0.3x0.17:9x9:0.1:0", "0.5x0.24:9x9:0.1:0", "0.7x0.31:9x9:0.1:0", "0.9x0.38:9x9:0.1:0",
        "0.1x0.32:9x9:0.1:0", "0.3x0.39:9x9:0.1:0"},
       {0, 1, 2, 3, 4, 5, 6}},
      {"a photo between two blocks of notes",
       {"0.5x0.50:9x9:0.3:0", "0.1x0.38:9x9:0.1:0", "0.25x0.39:9x9:0.1:0", "0.1x0.60:9x9:0.1:0", "0.25x0.62:9x9:0.1:0",
        "0.8x0.40:9x9:0.1:0", "0.8x0.62:9x9:0.1:0"},
       {1, 2, 3, 4, 0, 5, 6}},
      {"notes that lie on a photo",
       {"0.3x0.40:9x9:0.1:0", "0.6x0.41:9x9:0.1:0", "0.3x0.65:9x9:0.1:0", "0.5x0.5:16x9:0.6:0"},
       {3, 0, 1, 2}},
      {"two rows close together on an upright page",
       {"0.3x0.2:9x9:0.15:0", "0.7x0.21:9x9:0.15:0", "0.2x0.32:9x9:0.15:0", "0.6x0.33:9x9:0.15:0"},
       {0, 1, 2, 3},
       0.7},
      {"no place is the top left", {"0.1x0.1:9x9:0.5:0", "", "too:short"}, {1, 2, 0}},
      {"rubbish is the middle", {"0.9x0.5:9x9:1:0", "nan:9x9:1:0", "0.1x0.5:9x9:1:0"}, {2, 1, 0}},
  };
  for (const auto& c : cases) {
    ItemInstances instances, expected;
    for (const QString& position : c.Positions)
      instances.push_back(project->CreateItemInstance(paper(), {}, {{"board.position", position}}));
    for (const size_t index : c.Order) expected.push_back(instances[index]);
    EXPECT_EQ(Core::UI::WorkspaceOrderHelper::OrderByNaturalReadingOrder(instances, c.ParentRatio), expected) << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::Testing
