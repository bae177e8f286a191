#include "AudienceTest.h"
#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesLayout.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Sdk/Export/INotesExporter.h"

namespace Ivra::Testing {
namespace {

using ActivitiesPlugin::NotesActivityExtension, ActivitiesPlugin::NotesActivityPlugin, ActivitiesPlugin::NotesLayout;

class Notes : public AudienceTest {
 protected:
  struct Exporter final : INotesExporter {
    Task<> ExportNotesAsXlsAsync(ExportableNotes notes, ExportData) override {
      Last = std::move(notes);
      return CompletedTask();
    }
    ExportableNotes Last;
  };

  Notes() { Ioc::Instance().RegisterInstance<INotesExporter>(Sheets); }

  void Open() {
    Wall = &Show<NotesActivityExtension>("ideaBoard", {{700, 400}, {690, 460}});
    StartSession();
    Hands.Tap(Res::Get("Activity.Start"));
    WaitUntil([&] { return Session()->CurrentActivity() != nullptr; });
    Settle();
  }
  void Post(Phone& phone, const QString& text) {
    WaitFor(phone.SendAsync("addNote", JsonObject{{"text", text}}));
    Pass();
  }
  static void Export(const std::shared_ptr<IItemInstance>& wall) {
    WaitFor(NotesActivityPlugin().ExportInstanceAsync({}, wall, nullptr));
  }

  std::shared_ptr<Exporter> Sheets = std::make_shared<Exporter>();
  IWorkspaceItemInstance* Wall = nullptr;
};

TEST_F(Notes, AreLaidOutAndExportedFromAReopenedWall) {
  Open();
  const auto ada = Join("Ada <b>Lovelace</b>", "a1"), bo = Join("Bo", "b1");
  Post(*ada, "\nFirst\n\n");
  Post(*bo, "Second");
  Post(*ada, "Third");
  EXPECT_TRUE(Hands.TryFind("2"));
  Hands.SavePicture("notes-wall");

  Hands.Tap("Ada <b>Lovelace</b>");
  WaitUntil([&] { return Board.Project->Workspace().Count() == 2; });
  const auto sheet = Board.Project->Workspace()[1];
  WaitFor(sheet->PrepareAsync());
  const auto notes = sheet->CurrentPage()->Instances();
  ASSERT_EQ(notes.size(), 2u);
  EXPECT_EQ(notes[0]->Data().GetValue("text", ""), "\nFirst");
  EXPECT_EQ(notes[0]->Data().GetValue("noteColor", ""),
            "#" + Session()->Users()[0]->Theme().BaseColor.name().mid(1).toUpper());
  Board.Rest();
  Hands.SavePicture("notes-sheet");

  Board.Project.SaveAndReopen();
  const auto wall = Board.Project->Workspace()[0]->Instance();
  Export(wall);
  ASSERT_EQ(Sheets->Last.Authors.size(), 2u);
  EXPECT_EQ(Sheets->Last.Title, Res::Get("NotesActivity.Title"));
  EXPECT_THAT(Sheets->Last.Authors[0].Notes, testing::ElementsAre("\nFirst", "Third"));
  EXPECT_EQ(Sheets->Last.Authors[1].Name, "Bo");
}

TEST_F(Notes, LeaveTheirWallOnceTheyAreDeletedFromTheHistory) {
  Open();
  const auto ada = Join("Ada");
  for (const char* text : {"Rude", "Rude", "Good"}) Post(*ada, text);
  Hands.Tap("Ada");
  WaitUntil([&] { return Board.Project->Workspace().Count() == 2; });
  const auto sheet = Board.Project->Workspace()[1]->Instance();
  EXPECT_FALSE(HoldsWork(*sheet)) << "The wall has it all";
  const ItemInstances copies = sheet->CurrentPage()->Instances();
  const auto wall = Wall->Instance();
  const auto notes = [&] {
    Export(wall);
    return Sheets->Last.Authors[0].Notes;
  };

  Board.Project->AddToHistory(copies[0]);
  Board.Project->CreateWorkspaceInstance(copies[0]);
  Pass(2s);
  EXPECT_THAT(notes(), testing::ElementsAre("Rude", "Rude", "Good")) << "It is back on the board";

  Board.Project->AddToHistory(copies[0]);
  Board.Project->RemoveFromHistory(copies[0]);
  EXPECT_THAT(notes(), testing::ElementsAre("Rude", "Good"));
  EXPECT_TRUE(Hands.TryFind("2"));

  Board.Project->RemoveFromWorkspace(Board.Project->Workspace()[0]);
  Board.Project->AddToHistory(copies[1]);
  Board.Project->RemoveFromHistory(copies[1]);
  EXPECT_THAT(notes(), testing::ElementsAre("Good")) << "The wall is closed";
  Board.Project->CreateWorkspaceInstance(wall);
  Pass(2s);
  EXPECT_TRUE(Hands.TryFind("1"));
  EXPECT_THAT(notes(), testing::ElementsAre("Good"));

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  const ItemInstances reopened = Board.Project->AllInstances();
  const auto good = std::ranges::find_if(reopened, [](const auto& each) { return each->Data().HasValue("wall"); });
  Board.Project->AddToHistory(*good);
  Board.Project->RemoveFromHistory(*good);
  Pass(2s);
  const auto last = std::ranges::find(reopened, wall->Id(), &IItemInstance::Id);
  EXPECT_THROW(Export(*last), InvalidOperationException) << "It has no notes any more";
}

TEST_F(Notes, EverySaveHoldsWhatCameBeforeIt) {
  Open();
  const auto ada = Join("Ada");
  WaitFor(ada->SendAsync("addNote", JsonObject{{"text", "Just in time"}}));
  WaitUntil([&] { return Hands.TryFind("1") != nullptr; });  // No time has passed since.
  EXPECT_FALSE(Wall->Data().HasValue("activity.data"));
  WaitFor(Board.Project->EnsureWorkspaceDataIsUpToDateAsync());
  EXPECT_EQ(Wall->Data().GetValue<JsonObject>("activity.data")["Notes"].AsArray()->size(), 1);
}

TEST_F(Notes, OfADamagedRecordShowWhatCanBeReadAndLeaveItAlone) {
  const JsonObject damaged{
      {"Notes", JsonArray{5, JsonObject{{"UserId", "a1"}, {"Messages", JsonArray{"Good", JsonArray{}}}}}}};
  const auto item = Board.Project->GetOrCreatePluginItem<NotesActivityExtension>("ideaBoard");
  auto& wall =
      Board.Show(item, {{700, 400}, {690, 460}},
                 {{"activity", JsonObject{{"data", damaged},
                                          {"sessionId", "former"},
                                          {"users", JsonArray{JsonObject{{"UserId", "a1"}, {"UserName", "Ada"}}}}}}});
  EXPECT_TRUE(Hands.Find("Ada"));
  Board.Rest();
  EXPECT_EQ(wall.Instance().Data().GetValue<JsonObject>("activity.data"), damaged);
  Export(wall.Instance().Instance());
  EXPECT_THAT(Sheets->Last.Authors[0].Notes, testing::ElementsAre("Good"));
}

TEST_F(Notes, StoredAuthorsKeepTheirNamesAndStayAway) {
  StartSession();
  const auto namesake = Join("Ada", "another");
  const JsonArray users{JsonObject{{"UserId", "a1"}, {"UserName", "Ada"}}};
  const JsonArray notes{JsonObject{{"UserId", "a1"}, {"Messages", JsonArray{"Good"}}}};
  for (const QString& session : {Session()->Id(), QString("former")}) {
    const JsonObject data{{"data", JsonObject{{"Notes", notes}}}, {"users", users}, {"sessionId", session}};
    const auto item = Board.Project->GetOrCreatePluginItem<NotesActivityExtension>("ideaBoard");
    auto& wall = Board.Show(item, {{700, 400}, {690, 460}}, {{"activity", data}});
    EXPECT_TRUE(Hands.Find("Ada"));
    EXPECT_EQ(Session()->Users().Count(), 1);
    wall.Instance().RequestClose();
    Settle();
    Board.Rest();
  }
}

TEST_F(Notes, AWallFromAToolboxHasANameOfItsOwn) {
  Board.Project.Write("Ideas.notesactivity/_meta.json", "{}");
  Board.Project.Open();
  Board.ShowAnew();
  const auto& data = Board.Show("Ideas.notesactivity", {{700, 400}, {690, 460}}).Instance().Data();
  EXPECT_EQ(data.GetValue("activity.name", ""), Res::Get("NotesActivity.Title"));
  Hands.Tap("activityName");
  Hands.Key(Qt::Key_A, Qt::ControlModifier);
  Hands.Type("What <i>next</i>?");
  EXPECT_EQ(data.GetValue("activity.name", ""), "What <i>next</i>?");
  EXPECT_EQ(Board.Project->Workspace()[0]->Instance()->Name(), "What <i>next</i>?");
  Hands.Key(Qt::Key_A, Qt::ControlModifier);
  Hands.Key(Qt::Key_Delete);
  EXPECT_FALSE(data.HasValue("activity.name"));
  Hands.Key(Qt::Key_Escape);
  Settle();
  EXPECT_EQ(data.GetValue("activity.name", ""), "Ideas");
}

TEST_F(Notes, AnEmptyWallSaysSo) {
  auto& wall = Show<NotesActivityExtension>("ideaBoard", {{700, 400}, {690, 460}});
  EXPECT_THROW(Export(wall.Instance()), InvalidOperationException);
}

TEST(NotesLayout, ShrinksWithTheirNumber) {
  const struct {
    size_t Count;
    qsizetype All;
    size_t Index;
    double X, Y, Scale;
  } cases[] = {{1, 1, 0, 150 / 600., 190 / 400., 0.3},
               {3, 10, 1, (64 + 30 + 105.6) / 600, (32 + 130) / 400., 0.16},
               {9, 12, 4, (400 * 0.4 / 3 + 30) / 600, (200 * 0.4 / 3 + 130 + 660 * 0.4 / 3) / 400, 0.4 / 3}};
  for (const auto& c : cases) {
    const Sdk::BoardTransform place = NotesLayout(c.Count, c.All).PlaceOf(c.Index);
    EXPECT_NEAR(place.X, c.X, 1e-9) << c.Count;
    EXPECT_NEAR(place.Y, c.Y, 1e-9) << c.Count;
    EXPECT_NEAR(place.RelativeWidthToParent, c.Scale, 1e-9) << c.Count;
  }
}

}  // namespace
}  // namespace Ivra::Testing
