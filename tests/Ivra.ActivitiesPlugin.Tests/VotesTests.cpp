#include "AudienceTest.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Services/Render/RenderService.h"
#include "Support/FakeUI.h"

namespace Ivra::Testing {
namespace {

using ActivitiesPlugin::VotesActivity, ActivitiesPlugin::VotesActivityExtension;
using Sdk::ActivityState;

class Votes : public AudienceTest {
 protected:
  void Open() {
    Wall = &Show<VotesActivityExtension>("votesBoard", {{900, 400}, {690, 460}});
    StartSession();
    Hands.Tap(Res::Get("Activity.Start"));
    WaitUntil([&] { return Vote() && Vote()->State() == ActivityState::Started; });
  }
  std::shared_ptr<VotesActivity> Vote() const {
    return std::dynamic_pointer_cast<VotesActivity>(Session()->CurrentActivity());
  }
  /// Gives the choice's id.
  QString Submit(const IWorkspaceItemInstance& item) {
    ActionOf(item, "vote")->Invoke();
    const auto choice = Vote()->FindChoice(item.Id());
    WaitUntil([&] { return choice->State() != ActivitiesPlugin::VoteChoiceState::Updating; });
    return choice->Id();
  }
  void Send(Phone& phone, const QString& choiceId) {
    WaitFor(phone.SendAsync("addVote", JsonObject{{"choiceId", choiceId}}));
    Pass();
  }
  /// The votes of each choice, in the order of their ranks.
  std::vector<size_t> Counts() const {
    std::vector<size_t> counts;
    for (const auto& choice : Vote()->Choices()) counts.push_back(choice->Voters().size());
    return counts;
  }

  IWorkspaceItemInstance* Wall = nullptr;
};

TEST_F(Votes, RankTheChoicesAndOutliveTheProject) {
  auto& first = ShowSheet({120, 150});
  auto& second = ShowSheet({120, 400});
  EXPECT_FALSE(ActionOf(first, "vote")->IsVisible());
  Paint->Colors = {{first.Id(), Qt::darkGreen}, {second.Id(), Qt::darkBlue}};
  Open();
  Hands.SavePicture("votes-ready");
  const auto ada = Join("Ada"), bo = Join("Bo");
  const QString one = Submit(first), two = Submit(second);
  EXPECT_TRUE(ActionOf(first, "vote")->IsChecked());
  WaitUntil([&] { return ada->CountHeard("updateVoteChoices") == 2; });
  EXPECT_EQ(ada->LastHeard("updateVoteChoices")["choices"].AsArray()->size(), 2);
  EXPECT_THAT(Service.Files(), testing::SizeIs(2));

  Send(*ada, one);
  Send(*bo, two.toUpper());
  Send(*ada, two);
  EXPECT_THAT(Counts(), testing::ElementsAre(2, 0));
  EXPECT_EQ(Vote()->Choices()[0]->Id(), two);
  Hands.Tap("votes");
  EXPECT_TRUE(Hands.Find("Bo"));
  Hands.SavePicture("votes-counted");
  Hands.Tap("votes");

  const auto late = Join("Late");
  EXPECT_EQ(late->LastHeard("SessionInfo")["args"]["choices"].AsArray()->size(), 2);
  Send(*ada, "none of them");
  EXPECT_THAT(Counts(), testing::ElementsAre(1, 0));
  EXPECT_EQ(Vote()->Users().Count(), 1);

  const QString name = Vote()->Choices()[0]->Name;
  for (const IWorkspaceItemInstance* item : {&first, &second}) ItemInstance::From(item->Instance())->Close();
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  Pass();
  EXPECT_TRUE(Hands.Find(name)) << "also where the item is gone";
  EXPECT_EQ(Hands.Property("votes", "visible"), true);
  EXPECT_TRUE(Hands.Find(Res::Get("Activity.EarlierSession")));
  Hands.SavePicture("votes-reopened");
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

TEST_F(Votes, APictureOfTheBoardEndsNoVote) {
  Open();
  const auto ada = Join("Ada");
  Send(*ada, Submit(ShowSheet({120, 150})));
  const auto drawn = Core::UI::WorkspaceItemInstance::Create(ItemInstance::From(Wall->Instance()), {}, true);
  WaitFor(drawn->PrepareAsync());
  EXPECT_TRUE(drawn->GetOrCreateExtensionView());
  drawn->Close();
  Settle();
  EXPECT_EQ(Vote()->State(), ActivityState::Started);

  Wall->RequestClose();
  WaitUntil([&] { return Session()->CurrentActivity() == nullptr; });
}

TEST_F(Votes, ClosedWhileTheyStartEndOnceTheyHaveStartedUnlessTheirBoardIsBack) {
  for (const bool isBack : {true, false}) {
    SCOPED_TRACE(isBack);
    Wall = &Show<VotesActivityExtension>("votesBoard", {{900, 400}, {690, 460}});
    if (Session()->State() != Sdk::SessionState::Created) StartSession();
    Service.Rules.Calls = AudienceService::Answer::Held;
    Hands.Tap(Res::Get("Activity.Start"));
    WaitUntil([&] { return Vote() && Vote()->State() == ActivityState::Starting; });
    const auto vote = Vote();
    isBack ? Board.ShowAnew() : Wall->RequestClose();
    Settle();
    Service.Rules.Calls = AudienceService::Answer::AtOnce;
    Service.ReleaseAnswers();
    WaitUntil([&] { return vote->State() != ActivityState::Starting; });
    Settle();
    if (!isBack) WaitUntil([&] { return Session()->CurrentActivity() == nullptr; });
    EXPECT_EQ(vote->State(), isBack ? ActivityState::Started : ActivityState::Stopped);
    if (!isBack) continue;
    Board.Project->Workspace()[0]->RequestClose();
    WaitUntil([&] { return Session()->CurrentActivity() == nullptr; });
  }
}

TEST_F(Votes, ThatComeWhileTheirBoardClosesAreKeptWithIt) {
  auto& sheet = ShowSheet({120, 150});
  Open();
  const auto ada = Join("Ada");
  const QString choice = Submit(sheet);
  Service.Rules.Calls = AudienceService::Answer::Held;
  Wall->RequestClose();
  Send(*ada, choice);
  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  Service.ReleaseAnswers();
  WaitUntil([&] { return Session()->CurrentActivity() == nullptr; });

  const auto closed = Board.Project->History().Snapshot().back();
  Resolve<ISessionService>()->ShowItemInstance(closed);
  Settle();
  Pass(2s);
  EXPECT_TRUE(closed->Data().HasValue(Core::ItemDataKeys::Answers));
}

TEST_F(Votes, GoOnAfterACutWithTheirPicturesAndEarlierVotes) {
  auto& sheet = ShowSheet({120, 150});
  Paint->Colors = {{sheet.Id(), Qt::green}};
  Open();
  const auto ada = Join("Ada");
  const QString choice = Submit(sheet);
  Send(*ada, choice);
  const auto vote = Vote();
  const QString picture = vote->Choices()[0]->Thumbnail();
  const QPointF pause = Hands.CentreOf(Res::Get("Activity.Pause")),
                reset = Hands.CentreOf(Res::Get("VotesActivity.Reset"));
  Service.CutBoard();
  WaitUntil([&] { return vote->State() == ActivityState::Error; });
  EXPECT_EQ(vote->Choices()[0]->Thumbnail(), picture);
  EXPECT_TRUE(Hands.Find(Res::Get("Activities.Session.NoInternet")));
  const QImage minutes =
      WaitFor(std::make_shared<UI::RenderService>()->RenderCurrentWorkspaceViewAsync({}, {}, /*forExport=*/true));
  EXPECT_EQ(minutes.pixelColor(Hands.CentreOf("choices").toPoint()), Qt::green) << "the notice must not lie over it";

  Board.Clock.Advance(5s);
  WaitUntil([&] { return vote->State() == ActivityState::Stopped; });
  ActionOf(*Wall, "activityState")->Invoke();
  WaitUntil([&] { return vote->State() == ActivityState::Started; });
  EXPECT_EQ(ada->LastHeard("StartActivity")["args"]["choices"].AsArray()->size(), 1);
  EXPECT_THAT(Counts(), testing::ElementsAre(1));
  EXPECT_EQ(Hands.CentreOf(Res::Get("Activity.Pause")), pause);
  EXPECT_EQ(Hands.CentreOf(Res::Get("VotesActivity.Reset")), reset) << "A pause must not start the count again.";
}

TEST_F(Votes, AreDroppedOnlyOnceThePresenterSaysSo) {
  Open();
  const auto ada = Join("Ada");
  Send(*ada, Submit(ShowSheet({120, 150})));
  const auto reset = ActionOf(*Wall, "resetVotes");
  reset->Invoke();
  Pass();
  EXPECT_THAT(Counts(), testing::ElementsAre(1));
  std::dynamic_pointer_cast<FakeUI>(Resolve<IDialogService>())->Answers = {DialogResult::Primary};
  reset->Invoke();
  WaitUntil([&] { return !Vote()->HasVotes(); });
}

TEST_F(Votes, AChoiceWithoutItsPictureHoldsUpNoOther) {
  auto& good = ShowSheet({120, 150});
  auto& bad = ShowSheet({120, 400});
  Open();
  const auto ada = Join("Ada");
  Paint->IsBroken = true;
  Submit(bad);
  EXPECT_EQ(Vote()->FindChoice(bad.Id())->ErrorMessage(), "The paint is dry.");
  EXPECT_TRUE(Hands.Find(Res::Get("VotesActivity.ShowError")));
  Paint->IsBroken = false;
  Service.Rules.HasNoRoom = true;
  Hands.Tap(Res::Get("VotesActivity.Refresh"));
  WaitUntil([&] { return Vote()->FindChoice(bad.Id())->ErrorMessage() == Res::Get("VotesActivity.NotSent"); });
  Service.Rules.HasNoRoom = false;
  const QString shown = Submit(good);
  WaitUntil([&] { return ada->CountHeard("updateVoteChoices") == 1; });
  EXPECT_EQ(ada->LastHeard("updateVoteChoices")["choices"].AsArray()->size(), 1);

  Hands.Tap(Res::Get("VotesActivity.Refresh"));
  WaitUntil([&] { return ada->LastHeard("updateVoteChoices")["choices"].AsArray()->size() == 2; });

  const auto gone = Vote()->FindChoice(bad.Id());
  const QString picture = gone->Thumbnail();
  ItemInstance::From(bad.Instance())->Close();
  Vote()->RefreshVoteChoiceThumbnail(gone);
  EXPECT_EQ(gone->ErrorMessage(), Res::Get("VotesActivity.ItemIsGone"));
  EXPECT_EQ(gone->Thumbnail(), picture);
}

TEST_F(Votes, AChoiceThatWasRemovedByMistakeComesBackWithItsVotes) {
  auto& first = ShowSheet({120, 150});
  auto& second = ShowSheet({120, 400});
  Open();
  const auto ada = Join("Ada"), bo = Join("Bo"), cy = Join("Cy"), late = Join("Late");
  const QString one = Submit(first), two = Submit(second);
  for (Phone* phone : {ada.get(), bo.get(), cy.get()}) Send(*phone, one);
  ActionOf(first, "vote")->Invoke();
  Settle();
  EXPECT_THAT(Counts(), testing::ElementsAre(0));
  Send(*cy, two);
  Send(*late, one);  // That phone has not heard of it yet.
  Board.Clock.Advance(5s);
  Paint->IsBroken = true;
  EXPECT_EQ(Submit(first), one);
  EXPECT_THAT(Counts(), testing::ElementsAre(3, 1));
  EXPECT_FALSE(Vote()->FindChoice(first.Id())->File()) << "a cut may have taken it meanwhile";
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  Pass();
  EXPECT_TRUE(Hands.TryFind("3")) << "they are saved before its picture is there";
}

TEST_F(Votes, ADoubleTapThatClosesTheNamesTakesNoChoice) {
  Open();
  const auto ada = Join("Ada");
  Send(*ada, Submit(ShowSheet({120, 100})));
  Hands.Tap("votes");  // Before others come: their tiles glide, and a tap may miss them.
  for (const double y : {240, 380}) Submit(ShowSheet({120, y}));
  const QPointF close = Hands.CentreOf("closeDetails");
  Hands.Tap(close);
  Hands.Tap(close);
  Settle();
  EXPECT_EQ(Counts().size(), 3);
}

TEST_F(Votes, OfferRoomForTwentyChoices) {
  Open();
  std::vector<IWorkspaceItemInstance*> sheets;
  for (int i = 0; i <= VotesActivity::MostChoices; ++i) sheets.push_back(&ShowSheet({100, 100 + 20. * i}));
  for (int i = 0; i < VotesActivity::MostChoices; ++i) Submit(*sheets[size_t(i)]);
  EXPECT_FALSE(ActionOf(*sheets.back(), "vote")->IsVisible());
  EXPECT_TRUE(ActionOf(*sheets.front(), "vote")->IsVisible());
  Board.Rest();
  Hands.SavePicture("votes-twenty");
  Hands.Tap(Res::Get("VotesActivity.RemoveChoice"));
  Settle();
  EXPECT_TRUE(ActionOf(*sheets.back(), "vote")->IsVisible());
}

}  // namespace
}  // namespace Ivra::Testing
