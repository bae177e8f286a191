#include "../SampleProject.h"
#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

using Core::ItemRelativeOriginType, Core::ItemState;
using testing::ElementsAre;
using Projects = SampleProject;

QByteArray picture(QColor color) {
  QImage image(8, 8, QImage::Format_RGB32);
  image.fill(color);
  return EncodePng(image);
}

TEST_F(Projects, NothingOutlivesClosing) {
  project.Write("_standby.mp4");
  project.Write("_background.doc");
  project.Write("slow.doc");
  project.Write("slow_meta.json", R"({"waits": true})");
  std::vector<std::weak_ptr<const void>> parts;
  {
    const auto host = project.Show("a.doc"), note = project.Show(paper()), closed = project.Show("b.doc");
    note->AttachTo(host);
    note->EnsureAction("tear", [&](MenuAction& action) { action.OnAction([note] { note->RequestClose(); }); });
    project->AddToFavorites(closed->Instance());
    project->RemoveFromWorkspace(closed);
    const auto slow = project->CreateWorkspaceInstance(project.Find("slow.doc"));
    Safe::Forget("Test", slow->PrepareAsync());
    project->StartBackgroundItemsPreparation();
    Settle();

    const auto standby = WorkspaceItemInstance::From(project->StandbyItemInstances().at(0));
    const auto background = WorkspaceItemInstance::From(project->BackgroundItemInstance());
    parts = {project.Get(), project->UniverseRootItem(), slow->Item()};
    for (const auto& shown : {host, note, standby, background})
      parts.insert(parts.end(), {shown->Item(), shown->GetOrCreateExtensionView()});
  }
  project.Close();
  Settle();

  for (size_t i = 0; i < parts.size(); ++i) EXPECT_TRUE(parts[i].expired()) << i;
  EXPECT_EQ(Core::DebugCounter::Instance()["ItemInstance"], 0);
  EXPECT_EQ(Core::DebugCounter::Instance()["WorkspaceItemInstance"], 0);
  EXPECT_TRUE(log.Contains("Preparation canceled"));
}

TEST_F(Projects, ClosingWaitsForItsWork) {
  const TaskSource<> slowToStop;
  std::stop_token token;
  const auto shown = project.Show("a.doc");
  const Task<> work = project->RunAsync({}, [&](ItemProgressInfo progress) {
    token = progress.CancellationToken;
    return slowToStop.GetTask();
  });
  const Task<> closing = project->CloseAsync();
  Settle();
  EXPECT_TRUE(token.stop_requested());
  EXPECT_FALSE(shown->IsClosed());

  slowToStop.SetResult();
  WaitFor(closing);
  EXPECT_TRUE(shown->IsClosed());
}

TEST_F(Projects, OnlyANewOneShowsItemsOnStart) {
  project.Write("b_meta.json", R"({"table": {"showonstart": true}})");
  ASSERT_EQ(project->Workspace().Count(), 1);
  EXPECT_EQ(project->Workspace()[0]->State(), ItemInstanceState::Prepared);
  EXPECT_NE(project.Find("a.doc")->State(), ItemState::Prepared);
  EXPECT_TRUE(project->NeedSaveAs());

  const auto host = project.Show("a.doc");
  WorkspaceItemInstance::From(project->Workspace()[0])->AttachTo(host);
  WaitFor(project->PrepareWorkspaceAsync());  // As after "Refresh the universe".
  EXPECT_THAT(project->Workspace().Snapshot(), testing::ElementsAre(host)) << "what lies on another item is there";
  project->RemoveFromWorkspace(host);
  WaitFor(project->PrepareWorkspaceAsync());
  EXPECT_TRUE(project->Workspace().IsEmpty()) << "and what was closed stays closed";

  project.Save();
  EXPECT_FALSE(project->NeedSaveAs());
  project.Open();
  EXPECT_TRUE(project->Workspace().IsEmpty());
  project.Source->SetAvailability(SourceAvailability::Unplugged);
  EXPECT_TRUE(project->NeedSaveAs());
}

TEST_F(Projects, RestoredChildrenArePreparedBeforeTheBoardShows) {
  project.Initialize();
  const auto host = project->CreateInstance(project.Find("a.doc"), {.CurrentPageId = "2"});
  project->CreateInstance(project.Find("b.doc"), {}, host->GetOrCreatePage("2", {}, {}));
  project->CreateWorkspaceInstance(host);
  WaitFor(project->PrepareWorkspaceAsync());
  EXPECT_EQ(project->AllWorkspaceInstances().at(1)->State(), ItemInstanceState::Prepared);
}

TEST_F(Projects, WhatTakesLongGetsReadyOnTheBoardWithAllThatIsOnIt) {
  project.Write("slow.doc");
  project.Write("slow_meta.json", R"({"waits": true})");
  for (const bool preloads : {false, true}) {
    if (preloads) project.Write("_meta.json", R"({"preload": true})");
    project.Initialize();
    const auto host = project->CreateInstance(project.Find("slow.doc"), {.CurrentPageId = "2"});
    const auto note = project->CreateInstance(project.Find("a.doc"), {}, host->GetOrCreatePage("2", {}, {}));
    const auto slow = project->CreateWorkspaceInstance(host);
    const auto quick = project->CreateWorkspaceInstance(project.Find("b.doc"));
    std::optional<ManualClock> clock(std::in_place);
    const Task<> preparing = project->PrepareWorkspaceAsync();
    clock->Advance(5s);
    clock.reset();
    EXPECT_EQ(preparing.IsDone(), !preloads);
    if (!preloads) EXPECT_EQ(quick->State(), ItemInstanceState::Prepared);

    const auto stored = Core::UI::ProjectStateData::Of(*project.Get()).Instances.value().at(0);
    EXPECT_EQ(stored.CurrentPageId, "2");
    EXPECT_EQ(stored.Pages.at(0).Instances.at(0).Id, note->Id());

    slow->Item()->Extension<Document>()->Gate.SetResult();
    WaitFor(preparing);
    WaitUntil([&] { return slow->State() == ItemInstanceState::Prepared; });
    EXPECT_EQ(slow->Children().at(0)->Instance(), note);
  }
}

TEST_F(Projects, PreloadingPreparesAllAndReportsItsShare) {
  project.Write("c.doc");
  project.Write("_meta.json", R"({"preload": true})");
  project.Initialize();
  std::vector<double> fractions;
  WaitFor(project->PrepareWorkspaceAsync({.Receiver = [&](const QString&, std::optional<double> fraction) {
    if (fraction) fractions.push_back(*fraction);
  }}));
  EXPECT_THAT(fractions, ElementsAre(1.0 / 3, 2.0 / 3));
  EXPECT_EQ(project.Find("c.doc")->State(), ItemState::Prepared);
}

TEST_F(Projects, StandbyComesFromTheNearestPlaceThatHasSome) {
  const auto standby = [&] {
    project.Open();
    QStringList names;
    for (const auto& shown : project->StandbyItemInstances()) {
      EXPECT_EQ(shown->Project(), nullptr);
      names.append(shown->Id() + ' ' + shown->Item()->Resource()->File()->Name());
    }
    return names;
  };
  project.Files.Write("source/_standby/source.mp4");
  EXPECT_THAT(standby(), ElementsAre("standby_0 source.mp4"));
  for (const char* name : {"_Standby/1.mp4", "_Standby/2.doc", "_Standby/3.mp4"}) project.Write(name);
  EXPECT_THAT(standby(), ElementsAre("standby_0 1.mp4", "standby_1 3.mp4"));
  project.Write("_standby.mp4");
  EXPECT_THAT(standby(), ElementsAre("standby_0 _standby.mp4"));
}

TEST_F(Projects, TheBackgroundItemFitsTheScreenAndStaysOffTheBoard) {
  for (const QString name : {"_background4_3.doc", "_background.doc", "_background16_9.doc"}) {
    project.Write(name);
    project.Open();
    EXPECT_EQ(project->BackgroundItemInstance()->Item()->Id(), name);
    EXPECT_TRUE(project->AllInstances().empty());
  }
}

TEST(BackgroundHelper, PrefersTheScreensRatioThenThePlainPicture) {
  const struct {
    double Ratio;
    QStringList Present;
    QString Chosen;
  } cases[] = {
      {1280.0 / 1024, {"background", "background5_4"}, "background5_4"},
      {2560.0 / 1080, {"background16_9", "background"}, "background"},
      {16.0 / 9, {"background3_2", "background4_3"}, "background4_3"},
      {1, {}, ""},
  };
  for (const auto& c : cases) {
    const auto find = [&](const auto& info) {
      return c.Present.contains(info.Name) ? std::optional(info.Name) : std::nullopt;
    };
    EXPECT_EQ(Core::UI::BackgroundHelper::GetBackgroundImage(find, c.Ratio).value_or(""), c.Chosen);
  }
}

TEST_F(Projects, EachSourceOfColourOutranksTheOneBefore) {
  const auto expectTheme = [&](QColor color) {
    project.Initialize();
    const auto restored = paper();
    WaitFor(project->PrepareWorkspaceAsync());
    EXPECT_EQ(project->Theme().BaseColor, Theme(color, false).BaseColor);
    EXPECT_EQ(project.Find("a.doc")->Theme(), project->Theme());
    EXPECT_EQ(restored->Theme(), project->Theme());
  };
  EXPECT_EQ(project->Theme(), Theme::Default());
  project.Files.Write("source/_background.png", picture(Qt::red));
  expectTheme(Qt::red);
  QFile::remove((project.Files / "source/_background.png").ToString());
  project.Open();
  EXPECT_EQ(project->Theme(), Theme::Default());
  project.Write("_background.png", picture(Qt::blue));
  expectTheme(Qt::blue);
  project.Write("_meta.json", R"({"themeColor": "#FFFF00"})");
  expectTheme(Qt::yellow);
}

TEST_F(Projects, AChromakeyCountsOnlyWhereItIsEnabled) {
  project.Write("_meta.json", R"({"studio": {"chromakey": {"enabled": false, "basecolor": "#00FF00"}}})");
  EXPECT_FALSE(project->Chromakey());
  project.Write("_meta.json", R"({"studio": {"chromakey": {"enabled": true, "basecolor": "#00FF00"}}})");
  project.Open();
  EXPECT_EQ(project->Chromakey().value().BaseColor, QColor(Qt::green));
}

TEST_F(Projects, PluginItemsAreMadeOnceAndInheritFromTheUniverse) {
  project.Write("_meta.json", R"({"*": {"tone": "warm"}})");
  const ItemAddress stored{ItemRelativeOriginType::Plugin, "Ivra.UI.Paper", "sheet", {}, {{"lines", 3}}};
  const auto restored = project->TryFindItem(stored);

  EXPECT_EQ(project->GetOrCreatePluginItem<Paper>("sheet"), restored);
  EXPECT_NE(project->GetOrCreatePluginItem<Paper>("Sheet"), restored);
  EXPECT_EQ(restored->Metadata().GetValue<int>("lines"), 3);
  EXPECT_EQ(restored->Metadata().GetValue<QString>("tone"), "warm");
  EXPECT_EQ(project->TryFindItem({ItemRelativeOriginType::Plugin, "Unknown", "other", {}, {}}), nullptr);
  EXPECT_THROW(project->TryFindItem({.Origin = ItemRelativeOriginType::External}), NotSupportedException);
  EXPECT_THROW(project->TryFindItem({.Origin = ItemRelativeOriginType(9)}), NotSupportedException);
}

TEST_F(Projects, StoredPathsSurviveTheNumberingOfTheirFolders) {
  declare<Sdk::IItemExtension>(Sdk::CoreItemExtensionInfos::Folder, "folder");
  for (const char* path : {"3 - Plan.doc", "2 - Films/1 - Spring.doc", "4 - twin.doc", "5 - twin.doc", "6 - 1.doc",
                           "new - own.doc", "Back.doc"})
    project.Write(path);
  project.Write("Today.kvlnk", "URL=3 - Plan.doc");
  const struct {
    const char* Stored;
    const char* Found;
  } cases[] = {
      {"Plan.doc", "3 - plan.doc"},
      {"1 - plan.doc", "3 - plan.doc"},
      {"Films/07 Spring.doc", "2 - films/1 - spring.doc"},
      {"2 - Films/1 - Spring.doc", "2 - films/1 - spring.doc"},
      {"1.doc", "6 - 1.doc"},
      {"4 - Back.doc", "back.doc"},
      {"^today.kvlnk|plan.doc", "^today.kvlnk|3 - plan.doc"},
      {"twin.doc", nullptr},
      {"own.doc", nullptr},
      {"Spring.doc", nullptr},
      {"Plan.pdf", nullptr},
  };
  for (const auto& [stored, found] : cases) {
    const auto item = project->TryFindItem({.Origin = ItemRelativeOriginType::Universe, .RelativePath = stored});
    EXPECT_EQ(item ? item->Id() : QString(), found) << stored;
  }
}

TEST_F(Projects, PutNoNamesakeInThePlaceOfAnItemThatIsGone) {
  declare<Sdk::IItemExtension>(Sdk::CoreItemExtensionInfos::Folder, "folder");
  const struct {
    const char* Why;
    QStringList Saved, Today, Shown;
  } cases[] = {
      {"moved", {"1 - Card.doc"}, {"2 - Card.doc"}, {"2 - card.doc"}},
      {"named by another record", {"1 - Card.doc", "2 - Card.doc"}, {"2 - Card.doc"}, {"2 - card.doc"}},
      {"either of two", {"1 - Card.doc", "2 - Card.doc"}, {"3 - Card.doc"}, {}},
      {"surer for another", {"Prices.doc", "2024 Prices.doc"}, {"1 - Prices.doc"}, {"1 - prices.doc"}},
      {"in a folder's namesake", {"1 - Trip/a.doc", "2 - Trip/a.doc"}, {"2 - Trip/a.doc"}, {"2 - trip/a.doc"}},
      {"another year's", {"1 - 2024 Prices.doc"}, {"2025 Prices.doc", "2 - 2026 Prices.doc"}, {}},
      {"another year's, where the year was cut off", {"1 - Prices.doc"}, {"2025 Prices.doc"}, {}},
      {"another team's entry", {"238701 - Piers.doc"}, {"471486 - Piers.doc"}, {}},
  };
  const FilePath universe = project.Write("a.doc").Parent();
  const auto open = [&](const QStringList& names) {
    project.Close();
    QDir(universe.ToString()).removeRecursively();
    for (const QString& name : names) project.Write(name);
    project.Initialize();
  };
  for (const auto& c : cases) {
    open(c.Saved);
    for (const QString& name : c.Saved) project->CreateItemInstance(project.Find(name));
    const auto stored = Core::UI::ProjectStateData::Of(*project.Get());
    open(c.Today);
    WaitFor(ToProjectAsync(stored, project.Get()));
    QStringList shown;
    for (const auto& instance : project->AllInstances()) shown.append(instance->Item()->Id());
    EXPECT_EQ(shown, c.Shown) << c.Why;
    EXPECT_EQ(Core::UI::ProjectStateData::Of(*project.Get()).Instances->size(), stored.Instances->size()) << c.Why;
  }
}

TEST_F(Projects, FindsValuesInProvidersAndData) {
  struct Account final : IDataProvider {
    QString Key() const override { return "account"; }
    std::optional<UserInfo> CurrentUser() const override { return UserInfo{"1", "Ann Lee"}; }
    QVariant FindValue(const QString& name, QMetaType) const override {
      if (name == u"broken") throw Exception("offline");
      return name == u"address.city" ? "Lyon" : QVariant();
    }
  };
  project.Description.Name = "Pitch";
  project.Write("_data.json", R"({"shop": "universe's", "size": "universe's", "tone": "universe's"})");
  project->AddDataProviders({std::make_shared<Account>()});
  project->Data().SetValue("shop", "project's");
  const auto context = project.Find("a.doc");
  context->Data().SetValue("shop", "item's");
  context->Data().SetValue("size", "item's");

  const std::pair<const char*, const char*> cases[] = {
      {"project.Name", "Pitch"},
      {"Project.name", ""},
      {"universe.name", "universe"},
      {"project.createdby", "Ann Lee"},
      {"project.lastmodifiedby", "Unknown author"},
      {"project.created?project.source", "Source"},
      {"KOVA.account.address.city", "Lyon"},
      {"kova.nobody.name??shop", "project's"},
      {"size", "item's"},
      {"tone", "universe's"},
      {"kova.account.broken?shop", ""},
      {" ", ""},
  };
  for (const auto& [expression, value] : cases)
    EXPECT_EQ(project->FindData<QString>(expression, context.get()).value_or(""), value) << expression;
  EXPECT_FALSE(project->FindData<int>("project.name"));
  EXPECT_TRUE(project->FindData<QDateTime>("project.now") && project->FindData<QString>("project.now"));
  EXPECT_EQ(log.Troubles().size(), 1);
}

}  // namespace
}  // namespace Ivra::Testing
