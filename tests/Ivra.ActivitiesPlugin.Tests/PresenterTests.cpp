#include "AudienceTest.h"
#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"

namespace Ivra::Testing {
namespace {

using ActivitiesPlugin::PresentersActivity;

class Presenting : public AudienceTest {
 protected:
  Presenting() : Sheet(ShowSheet({600, 400})) {
    Sheet.Data().SetValue("pageCount", 4);
    Service.Rules.SessionDuration = 1min;
    StartSession();
  }
  std::shared_ptr<PresentersActivity> Activity() const {
    return Session()->GetOrCreateActivity<PresentersActivity>(Sheet.Id(), true, false);
  }
  void Hand(Phone& phone) {
    WaitUntil([&] { return ActionOf(Sheet, "present")->IsVisible(); });
    const auto users = Session()->Users().Snapshot();
    const auto user = std::ranges::find(users, phone.Id(), [](const auto& each) { return each->Id(); });
    WaitFor(Activity()->StartPresenterAsync(*user, Board.Project->Workspace()[0]));
    Settle();
  }
  size_t StrokesOn(const QString& page) const {
    const auto found = Sheet.Instance()->FindPage(page);
    return found ? WaitFor(found->Annotation()->GetStrokesAsync()).size() : 0;
  }
  static Json Stroke(const QString& id, JsonObject changes = {}) {
    JsonObject stroke{{"id", id}, {"color", "#FF0000"}, {"size", 3}};
    stroke.Set("points", JsonArray{JsonObject{{"x", 0.1}, {"y", 0.2}}, JsonObject{{"x", 0.5}, {"y", 0.2}}});
    for (const auto& [key, value] : changes) stroke.Set(key, value);
    return stroke;
  }

  IWorkspaceItemInstance& Sheet;
};

TEST_F(Presenting, PagesAndInkArriveInTheirOrderOnTheirOwnPages) {
  const auto ada = Join("Ada");
  Hand(*ada);
  EXPECT_TRUE(Sheet.IsRemotelyControlled());
  WaitUntil([&] { return ada->CountHeard("presenterPage") == 2; });
  EXPECT_EQ(ada->LastHeard("startPresentation")["pageCount"], Json(4));

  const auto turn = [&](JsonObject data) { return ada->SendAsync("pageChanged", std::move(data)); };
  WaitFor(WhenAll(std::vector{
      turn({{"newPage", 2}, {"needsUpload", true}, {"strokes", JsonArray{Stroke("on 2")}}}),
      turn({{"newPage", 3},
            {"strokes", JsonArray{Stroke("on 3"), Stroke("on 2"), Stroke("x", {{"color", "mud"}}),
                                  Stroke("y", {{"size", -1}}), Stroke("z", {{"points", "none"}})}}}),
      turn({{"newPage", 4}}),
      turn({{"newPage", -1}}),
  }));
  WaitUntil([&] { return ada->CountHeard("presenterPage") == 3; });
  Settle();
  EXPECT_EQ(Sheet.CurrentPageId(), "3");
  EXPECT_FALSE(Sheet.Instance()->FindPage("4"));
  EXPECT_EQ(StrokesOn("2"), 1u);
  EXPECT_EQ(StrokesOn("3"), 1u);

  Board.ItemOf(Sheet).setSize({300, 200});
  WaitFor(turn({{"deletedStrokes", JsonArray{JsonObject{{"id", "on 2"}}, JsonObject{{"id", "never"}}}}}));
  Settle();
  EXPECT_EQ(StrokesOn("2"), 0u);
  EXPECT_EQ(StrokesOn("3"), 1u);
}

TEST_F(Presenting, HoweverItEndsTheItemIsFreeAgain) {
  const struct {
    const char* How;
    std::function<void(std::unique_ptr<Phone>&)> End;
  } cases[] = {
      {"taken back", [&](auto&) { Activity()->StopPresenter(Activity()->PresenterOf(Sheet)); }},
      {"they leave", [&](auto& phone) { phone.reset(); }},
      {"a page cannot be drawn",
       [&](auto& phone) {
         Paint->IsBroken = true;
         WaitFor(phone->SendAsync("pageChanged", JsonObject{{"newPage", 1}, {"needsUpload", true}}));
       }},
      {"the line is cut", [&](auto&) { Service.CutBoard(); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.How);
    Paint->IsBroken = false;
    auto phone = Join("Ada");
    WaitUntil([&] { return Session()->Users().Count() == 1; });
    Hand(*phone);
    ASSERT_TRUE(Sheet.IsRemotelyControlled());
    c.End(phone);
    WaitUntil([&] { return !Sheet.IsRemotelyControlled(); });
    EXPECT_FALSE(Sheet.Data().HasValue("remote.controlledBy"));
    EXPECT_TRUE(Activity()->Presenters().IsEmpty());
    phone.reset();
    WaitUntil([&] { return Session()->Users().IsEmpty(); });
  }
}

TEST_F(Presenting, TwoQuickTapsHandItOverOnce) {
  const auto ada = Join("Ada");
  WaitUntil([&] { return Session()->Users().Count() == 1; });
  const auto start = [&] {
    return Activity()->StartPresenterAsync(Session()->Users()[0], Board.Project->Workspace()[0]);
  };
  const auto first = start(), second = start();
  EXPECT_EQ(WaitFor(first), WaitFor(second));
  EXPECT_EQ(Activity()->Presenters().Count(), 1);
  EXPECT_EQ(ada->CountHeard("startPresentation"), 1);
}

TEST_F(Presenting, AnItemThatIsClosedMeanwhileIsPresentedByNobody) {
  const auto ada = Join("Ada");
  WaitUntil([&] { return Session()->Users().Count() == 1; });
  Service.Rules.Calls = AudienceService::Answer::Held;
  const auto waitForCall = [&](const QString& event) {
    WaitUntil([&] {
      return std::ranges::any_of(Service.Calls(), [&](const auto& call) { return call.Arguments.contains(event); });
    });
  };
  const auto activity = Activity();
  const auto start = activity->StartPresenterAsync(Session()->Users()[0], Board.Project->Workspace()[0]);
  waitForCall("StartActivity");
  Service.ReleaseAnswers();
  waitForCall("startPresentation");
  Sheet.RequestClose();
  Settle();
  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  Service.ReleaseAnswers();

  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(start))));
  WaitUntil([&] { return ada->CountHeard("stopPresentation") == 1; });
  EXPECT_TRUE(activity->Presenters().IsEmpty());
  EXPECT_EQ(Session()->CurrentActivity(), nullptr);
}

TEST_F(Presenting, AStartThatReachesNobodyAndAnExpiredSessionLeaveNoTrace) {
  const auto ada = Join("Ada");
  WaitUntil([&] { return Session()->Users().Count() == 1; });
  Service.Rules.Calls = AudienceService::Answer::No;
  EXPECT_FALSE(WaitFor(Activity()->StartPresenterAsync(Session()->Users()[0], Board.Project->Workspace()[0])));
  EXPECT_FALSE(Sheet.IsRemotelyControlled());

  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  Hand(*ada);
  EXPECT_TRUE(Sheet.IsRemotelyControlled());
  while (Session()->State() == Sdk::SessionState::Created) {
    Board.Clock.Advance(10s);
    Service.PingAll();
    WaitUntil([&] { return Service.IsPingHeard(); });
  }
  EXPECT_EQ(Session()->State(), Sdk::SessionState::Expired);
  EXPECT_FALSE(Sheet.IsRemotelyControlled());
  EXPECT_FALSE(Sheet.Data().HasValue("remote.controlledBy"));
}

TEST_F(Presenting, WhatWasSavedMeanwhileOpensInNobodysHands) {
  const auto ada = Join("Ada");
  Hand(*ada);
  EXPECT_EQ(Sheet.Data().GetValue("remote.controlledBy", ""), "Ada");
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  EXPECT_FALSE(Board.Project->Workspace()[0]->Data().HasValue("remote.controlledBy"));
}

}  // namespace
}  // namespace Ivra::Testing
