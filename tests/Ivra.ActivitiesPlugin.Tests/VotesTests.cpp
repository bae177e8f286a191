#include "AudienceTest.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"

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

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  Pass();
  EXPECT_EQ(Hands.Property("votes", "visible"), true);
  EXPECT_TRUE(Hands.Find(Res::Get("Activity.EarlierSession")));
  Hands.SavePicture("votes-reopened");
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

}  // namespace
}  // namespace Ivra::Testing
