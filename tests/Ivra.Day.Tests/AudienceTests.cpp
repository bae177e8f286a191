#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Items/IMediaView.h"
#include "Presenter.h"
#include "Support/Audience/Phone.h"
#include "Support/Audience/QrCode.h"

namespace Ivra::Testing {
namespace {

class BeforeAnAudience : public Presenter {
 protected:
  /// What a cut line leaves in the log is no trouble here.
  void TearDown() override {
    if (HasFailure()) Look("failed");
    EXPECT_THAT(App->Troubles(),
                testing::Each(testing::Property(&QString::toStdString, testing::HasSubstr("ActivitiesSession > Hub"))));
    WaitFor(Resolve<AppService>()->CloseProjectAsync());
    App.reset();
  }
  void AwaitText(const QString& text) {
    WaitUntil([&] { return App->TryFind(text) != nullptr; });
  }

  /// Opens the sample's board, and starts a session from a side bar that stays.
  void Invite() {
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                      R"({"activities": {"serviceUrl": ")" + Service.Address().toEncoded() + "\"}}");
    QFile::copy((Samples() / "Showroom.kova").ToString(), (Files / "Showroom.kova").ToString());
    Start({1920, 1080}, {"Showroom.kova"});
    AwaitItems(6);
    Tap("leftMenu");
    WaitUntil([&] { return App->Property("leftBar", "shown") == 1; });
    App->WaitForPage<UI::ProjectPageViewModel>()->LeftBar()->PinMenuCommand()->Execute();
    Choose("ProjectPage.SideBar.Activities");
    Look("audience-invitation");
    Choose("Activities.Dashboard.StartAction");
    AwaitText(Res::Get("Activities.Dashboard.NoParticipants"));
  }
  std::unique_ptr<Phone> Join(const QString& name) {
    auto phone = std::make_unique<Phone>(Service, name);
    WaitFor(phone->JoinAsync());
    AwaitText(name);
    return phone;
  }

  UI::BoardItem& ItemNamed(const QString& name) const {
    for (UI::BoardItem* item : Board().AllItems())
      if (const auto found = item->Instance().Item(); found->Name() == name || found->TypeName() == name) return *item;
    throw ArgumentException("There is no item " + name);
  }
  /// One of the item's own buttons, once it stands still.
  void PressOn(UI::BoardItem& item, const QString& label) {
    QPointF place;
    WaitUntil([&] {
      for (int frame = 0; frame < 2; ++frame) WaitFor(App->Shell().NextFrameAsync());
      for (const auto* child : FindChildrenImplementing<QQuickItem>(&item))
        if (child->isVisible() && child->isEnabled() && child->property("accessibleName") == label) {
          const QPointF now = child->mapToScene(child->boundingRect().center());
          return std::exchange(place, now) == now;
        }
      return false;
    });
    App->Tap(place);
    Settle();
  }
  /// From the side bar.
  UI::BoardItem& OpenBoardFor(const char* titleKey) {
    const qsizetype before = std::ssize(Board().AllItems());
    Choose(titleKey);
    AwaitItems(before + 1);
    UI::BoardItem& board = *Board().AllItems().back();
    PressOn(board, Res::Get("Activity.Start"));
    return board;
  }

  void SendPicture(Phone& phone, const QString& name) {
    const QByteArray picture = Disk::ReadAll(Samples() / "Showroom/Alps.jpg");
    JsonObject file = Service.Keep(picture, "image/jpeg");
    file.Set("name", name);
    WaitFor(phone.SendAsync("addFile", file));
  }

  void ExportTheWall() {
    const FilePath sheet = Files / "Ideas.xlsx";
    Pickers->Answer = {sheet};
    for (const char* key : {"Menu.Label", "Menu.More.Label", "Menu.SaveAs.Label"})
      PressOn(ItemNamed("NotesActivity"), Res::Get(key));
    WaitUntil([&] { return QFile(sheet.ToString()).size() > 4000; });
  }

  AudienceService Service;
};

TEST_F(BeforeAnAudience, ThePresenterInvitesThreePeopleAndKeepsThemThroughACut) {
  Invite();
  std::vector<std::unique_ptr<Phone>> phones;
  for (const char* name : {"Ada", "Bo 🦊", "Chloé"}) phones.push_back(Join(name));
  Choose("Activities.Dashboard.ShowLink");
  AwaitItems(7);
  WaitUntil([&] { return ReadQrCode(App->Picture()) == Service.Link(); });
  Look("audience-joined");

  Service.CutBoard();
  AwaitText(Res::Get("Activities.Session.NoInternet"));
  AwaitText(Res::Format("Activities.Dashboard.Participants", 3));

  const QString link = Service.Link();
  Service.Rules.IsDown = true;
  Service.CutBoard();
  WaitUntil([&] { return !App->Troubles().filter("Hub connection closed").isEmpty(); });
  Look("audience-lost");
  Service.Rules.IsDown = false;
  Choose("Activities.Dashboard.StartAction");
  AwaitText(Res::Format("Activities.Dashboard.Participants", 3));
  Choose("Activities.Dashboard.ShowLink");
  WaitUntil([&] { return ReadQrCode(App->Picture()) == link; });
}

TEST_F(BeforeAnAudience, ARefreshKeepsThePeopleTheirVoteTheirFilesAndAFilmThatHasEnded) {
  Invite();
  const auto ada = Join("Ada");
  UI::BoardItem& inbox = OpenBoardFor("UploadFilesActivity.Title");
  WaitUntil([&] { return ada->LastHeard("StartActivity")["activity"] == Json("UploadFile"); });
  SendPicture(*ada, "From Ada.jpg");
  PressOn(inbox, "Ada");
  UI::BoardItem& vote = OpenBoardFor("VotesActivity.Title");
  for (const char* picture : {"Alps", "Hills"}) PressOn(ItemNamed(picture), Res::Get("Menu.Vote.Add"));
  const auto choices = [&] { return ada->LastHeard("updateVoteChoices")["choices"]; };
  WaitUntil([&] { return choices().AsArray() && choices().AsArray()->size() == 2; });
  const Json first = (*choices().AsArray())[0]["id"], second = (*choices().AsArray())[1]["id"];
  WaitFor(ada->SendAsync("addVote", JsonObject{{"choiceId", first}}));
  AwaitText("1");
  const auto film = [&] {
    for (const auto& instance : Project()->AllWorkspaceInstances())
      if (const auto found = std::dynamic_pointer_cast<Sdk::IMediaView>(instance->ExtensionView())) return found;
    throw ArgumentException("There is no film.");
  };
  WaitUntil([&] { return !film()->IsPlaying(); });
  const QString link = Service.Link(), id = vote.Instance().Id();
  const size_t starts = ada->CountHeard("StartActivity");

  SaveAs("Day");
  const auto before = Project();
  for (int press = 0; press < 2; ++press) App->Key(Qt::Key_R, Qt::ControlModifier);
  WaitUntil([&] { return Project() && Project() != before && App->TryFind("board"); });
  AwaitItems(8);
  WaitUntil([&] { return ada->CountHeard("StartActivity") > starts; });
  EXPECT_EQ(Resolve<Sdk::IActivitiesService>()->Session()->Users().Count(), 1);
  EXPECT_EQ(Service.Link(), link);
  EXPECT_FALSE(film()->IsPlaying());
  const auto winner = [&] {
    WaitFor(Project()->EnsureWorkspaceDataIsUpToDateAsync());
    const Json votes = Project()->TryGetItemInstance(id)->Data().GetValue<Json>("activity.data")["Votes"];
    return votes.AsArray() ? (*votes.AsArray())[0]["ChoiceId"] : Json();
  };
  EXPECT_EQ(winner(), first);
  WaitFor(ada->SendAsync("addVote", JsonObject{{"choiceId", second}}));
  WaitUntil([&] { return winner() == second; });
  PressOn(ItemNamed("UploadFilesActivity"), "Ada");
  Phone late(Service, "Late");
  WaitFor(late.JoinAsync());
  WaitUntil([&] { return late.CountHeard("SessionInfo") > 0; });
  EXPECT_EQ(late.LastHeard("SessionInfo")["name"], Json("Day"));
  Look("audience-refreshed");
}

TEST_F(BeforeAnAudience, APhotoIsNotLostThatComesWhileTheBoardIsSavedForTheLastTime) {
  Invite();
  const auto ada = Join("Ada");
  OpenBoardFor("UploadFilesActivity.Title");
  WaitUntil([&] { return ada->LastHeard("StartActivity")["activity"] == Json("UploadFile"); });
  SaveAs("Day");
  const FilePath folder = Project()->LastSavedFileInfo()->StorageFile()->Path().Parent() / "imported";
  SendPicture(*ada, "Photo.jpg");
  Choose("ProjectPage.SideBar.Action.Home");
  App->Find(Res::Get("ProjectPage.QuitDialog.Title"));
  qsizetype arrived = Project()->ImportedItems().Count();
  const Subscription counting = Project()->ImportedItems().CollectionChanged.Subscribe([&](const auto& change) {
    if (change.Action == Framework::CollectionAction::Add) arrived += std::ssize(change.NewItems);
  });
  App->Tap(WhereStill("Save"));
  while (Project()) SendPicture(*ada, "Photo.jpg");
  EXPECT_GT(arrived, 0);
  EXPECT_EQ(QDir(folder.ToString()).entryList(QDir::Files).size(), arrived);
}

TEST_F(BeforeAnAudience, TheRoomVotesWritesSendsAndPresents) {
  Invite();
  const auto ada = Join("Ada"), bo = Join("Bo"), chloe = Join("Chloé");
  const auto send = [](Phone& phone, const char* event, JsonObject data) { WaitFor(phone.SendAsync(event, data)); };

  // A document in somebody's hands.
  UI::BoardItem& document = ItemNamed("Journeys");
  PressOn(document, Res::Get("Menu.Present.Label"));
  Look("audience-presenter");
  Tap("Chloé");
  WaitUntil([&] { return chloe->CountHeard("presenterPage") > 0; });
  const JsonArray line{JsonObject{{"x", 0.1}, {"y", 0.1}}, JsonObject{{"x", 0.6}, {"y", 0.4}}};
  const JsonObject stroke{{"id", "1"}, {"color", "#C4283C"}, {"size", 6}, {"points", line}};
  send(*chloe, "pageChanged", {{"newPage", 1}, {"strokes", JsonArray{stroke}}});
  const auto page = [&] { return document.Instance().Instance()->FindPage("1"); };
  WaitUntil([&] { return document.Instance().CurrentPageId() == "1" && !page()->Annotation()->IsEmpty(); });
  Look("audience-presented");
  PressOn(document, Res::Get("Menu.Present.Label"));
  Choose("Activity.Presenter.Stop.ActionLabel");
  WaitUntil([&] { return !document.Instance().IsRemotelyControlled(); });

  // A vote on two pictures, through a cut.
  UI::BoardItem& vote = OpenBoardFor("VotesActivity.Title");
  for (const char* picture : {"Alps", "Hills"}) PressOn(ItemNamed(picture), Res::Get("Menu.Vote.Add"));
  const auto choices = [&] { return ada->LastHeard("updateVoteChoices")["choices"]; };
  WaitUntil([&] { return choices().AsArray() && choices().AsArray()->size() == 2; });
  const auto voteFor = [&](Phone& phone, int choice) {
    send(phone, "addVote", {{"choiceId", (*choices().AsArray())[choice]["id"]}});
  };
  voteFor(*ada, 0);
  voteFor(*bo, 1);
  voteFor(*chloe, 1);
  AwaitText("2");
  Look("audience-vote");
  const auto results = [&] { return vote.Instance().Data().GetValue<JsonObject>("activity.data")["Votes"]; };
  const auto counts = [&] {
    std::vector<qsizetype> all;
    WaitFor(Project()->EnsureWorkspaceDataIsUpToDateAsync());
    const Json stored = results();
    if (const JsonArray* choices = stored.AsArray())
      for (const Json& choice : *choices) all.push_back(choice["Votes"].AsArray()->size());
    return all;
  };
  EXPECT_THAT(counts(), testing::ElementsAre(2, 1));
  Service.CutBoard();
  AwaitText(Res::Get("Activities.Session.NoInternet"));
  Look("audience-vote-cut");
  AwaitText(Res::Format("Activities.Dashboard.Participants", 3));
  PressOn(vote, Res::Get("Activity.Resume"));
  WaitUntil([&] { return ada->LastHeard("StartActivity")["args"]["choices"].AsArray() != nullptr; });
  voteFor(*ada, 1);
  WaitUntil([&] { return counts() == std::vector<qsizetype>{3, 0}; });

  // Notes, and one person's on a sheet.
  UI::BoardItem& wall = OpenBoardFor("NotesActivity.Title");
  App->Drag(wall.mapToScene({wall.width() / 2, wall.height() - 20}), {1560, 1000});  // Where nothing will cover it.
  WaitUntil([&] { return bo->LastHeard("StartActivity")["activity"] == Json("Note"); });
  for (const char* text : {"More light", "And a bench"}) send(*bo, "addNote", {{"text", text}});
  send(*chloe, "addNote", {{"text", "Quiet, please"}});
  const qsizetype before = std::ssize(Board().AllItems());
  PressOn(wall, "Bo");
  AwaitItems(before + 3);
  Look("audience-notes");

  // A picture from a phone.
  UI::BoardItem& inbox = OpenBoardFor("UploadFilesActivity.Title");
  WaitUntil([&] { return bo->LastHeard("StartActivity")["activity"] == Json("UploadFile"); });
  SendPicture(*bo, "From Bo.jpg");
  PressOn(inbox, "Bo");
  Look("audience-files");
  PressOn(inbox, "From Bo");
  AwaitItems(before + 5);

  SaveAs("Feedback");
  const FilePath saved = Project()->LastSavedFileInfo()->StorageFile()->DiskPath().value();
  App.reset();
  Start({1920, 1080}, {saved.ToString()});
  AwaitItems(before + 5);
  Look("audience-reopened");

  ExportTheWall();
}

TEST_F(BeforeAnAudience, TheSampleShowsAndExportsItsResultsWithoutAService) {
  QLocale::setDefault(QLocale("fr"));
  const Subscription end([] { QLocale::setDefault(QLocale::system()); });
  Start({1920, 1080}, {(Samples() / "Feedback.kova").ToString()});
  AwaitItems(4);
  AwaitText("9");
  Look("audience-sample");
  ExportTheWall();
}

}  // namespace
}  // namespace Ivra::Testing
