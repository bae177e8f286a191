#include "Cards.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/INoticeService.h"

namespace Ivra::UI {
namespace {

using testing::ElementsAre;
using Attaching = Cards;

TEST_F(Attaching, ANoteSticksWhereItIsDroppedGoesWithItsHostAndComesOffAgain) {
  BoardItem& host = show({{800, 400}, {600, 300}, 90});
  BoardItem& note = showNote({{200, 200}, {200, 100}, 10});
  const QQuickItem* view = partOf(note, "card");
  drag({200, 200}, {800, 300});
  EXPECT_EQ(note.Instance().Parent(), instanceOf(host));
  EXPECT_THAT(recordOf(note), LiesAt({200, 150}, {200, 100}, -80));
  EXPECT_EQ(partOf(note, "card"), view);
  EXPECT_TRUE(partOf(note, "attachedBorder"));

  _hands.Wheel({800, 600}, -1);
  _board.Rest();
  EXPECT_THAT(note.Geometry(), LiesAt({160, 120}, {160, 80}, -80));

  BoardItem& other = show({{200, 600}, {200, 100}});
  drag({800, 360}, {200, 200});
  EXPECT_FALSE(note.Instance().Parent());
  EXPECT_THAT(recordOf(note), LiesAt({200, 200}, {160, 80}, 10));
  EXPECT_THAT(_board->AllItems(), ElementsAre(&other, &host, &note));
  EXPECT_EQ(note.Instance().Data().GetValue("board.zindex", 0), 3);
}

TEST_F(Attaching, ANoteSticksByItsTopAndAStickerByItsMiddle) {
  BoardItem& host = show({{600, 500}, {600, 300}});
  BoardItem& note = showNote({{100, 100}, {200, 100}});
  BoardItem& sticker = show({{1100, 100}, {200, 100}}, R"({"isSticker": true})");
  drag({100, 100}, {450, 340});
  drag({1100, 100}, {750, 340});
  EXPECT_FALSE(note.Host());
  EXPECT_EQ(sticker.Host(), &host);
}

TEST_F(Attaching, WhatNoLongerSticksComesOffWithTheNextHand) {
  BoardItem& host = show({{640, 400}, {600, 300}});
  BoardItem& note = showNote({{150, 100}, {200, 100}});
  drag({150, 100}, {640, 350});
  ASSERT_EQ(note.Host(), &host);
  note.Instance().Item()->SetCanStick(false);  // As its universe has other settings by now.
  drag({640, 350}, {640, 400});
  EXPECT_FALSE(note.Host());
}

TEST_F(Attaching, TwoNewNotesAreTwoNotesAlsoOnAPicture) {
  BoardItem& picture = show({{640, 400}, {1000, 500}});
  const auto bring = [this](const QString& metadata) {
    const auto item = card(metadata);
    Testing::WaitFor(item->EnsurePreparedAsync());
    const auto instance = _board.Project->CreateWorkspaceInstance(
        item, ItemInstanceShowSource{InitialStateSource::UserInteraction, {0.5, 0.5}});
    Testing::Settle();
    return instance;
  };
  const QString kind = R"({"canStick": true, "desiredWidth": 200})";
  const auto yellow = bring(kind), green = bring(kind);  // The second one comes while the first is still on its way.
  _board.Rest();
  const auto pink = bring(kind);
  _board.Rest();
  BoardItem &first = _board.ItemOf(*yellow), &second = _board.ItemOf(*green);
  for (const auto& note : {yellow, green, pink}) EXPECT_EQ(_board.ItemOf(*note).Host(), &picture);
  EXPECT_EQ(second.mapToScene({}) - first.mapToScene({}), QPointF(40, 40));
  EXPECT_EQ(_board.ItemOf(*pink).mapToScene({}) - first.mapToScene({}), QPointF(80, 80));

  _hands.Tap(first.mapToScene({10, 10}));
  _board.Rest();
  EXPECT_EQ(first.Host(), &picture) << "a tap is no drop";
  drag(first.mapToScene({10, 10}), first.mapToScene({70, 70}));
  EXPECT_EQ(first.Host(), &second);
  const auto sticker = bring(R"({"isSticker": true, "desiredWidth": 100})");
  _board.Rest();
  EXPECT_EQ(_board.ItemOf(*sticker).Host(), &first);
}

TEST_F(Attaching, ANoteFromTheHistorySticksOnlyToWhatItWasClosedOnUntilAHandMovesIt) {
  BoardItem& plan = show({{350, 400}, {600, 300}});
  BoardItem& other = show({{950, 400}, {500, 250}});
  const auto note = showNote({{350, 100}, {200, 100}}).Instance().Instance();
  note->Data().SetValue("text", QString("For the plan"));
  const auto bring = [&](double x) -> BoardItem& {
    const ItemInstanceShowSource tile{InitialStateSource::History, {x / 1280, 0.5}};
    const auto shown = _board.Project->GetOrCreateWorkspaceInstance(note, tile);
    Testing::Settle();
    _board.Rest();
    return _board.ItemOf(*shown);
  };
  const auto close = [&](BoardItem& shown) {
    shown.ViewModel().RequestClose();
    _board.Rest();
  };

  close(bring(950));
  BoardItem& first = bring(950);
  EXPECT_FALSE(first.Host()) << "it lay on nothing";
  drag({950, 400}, {350, 400});
  ASSERT_EQ(first.Host(), &plan);
  close(first);
  BoardItem& second = bring(350);
  EXPECT_EQ(second.Host(), &plan);
  close(second);
  BoardItem& third = bring(950);
  EXPECT_FALSE(third.Host());
  drag({950, 400}, {960, 400});
  EXPECT_EQ(third.Host(), &other);
}

TEST_F(Attaching, ANoteThatIsThereBeforeTheWindowShowsSticksToo) {
  BoardItem& picture = show({{640, 400}, {1000, 500}});
  _hands.Window().hide();
  const auto item = card(R"({"canStick": true})");
  Testing::WaitFor(item->EnsurePreparedAsync());
  const auto note = _board.Project->CreateWorkspaceInstance(item, std::nullopt);
  Testing::Settle();
  _board.Rest();
  EXPECT_EQ(_board.ItemOf(*note).Host(), &picture);
}

TEST_F(Attaching, ANoteKeepsItsSizeOnAPictureThatIsStillComing) {
  _board.Get();
  const auto bring = [this](const QString& metadata) {
    const auto item = card(metadata);
    Testing::WaitFor(item->EnsurePreparedAsync());
    const auto instance = _board.Project->CreateWorkspaceInstance(item, std::nullopt);
    Testing::Settle();
    return instance;
  };
  const auto picture = bring(R"({"desiredWidth": 800})");
  _hands.Window().hide();
  const auto note = bring(R"({"canStick": true, "desiredWidth": 200})");
  _board.Rest();
  BoardItem& shown = _board.ItemOf(*note);
  EXPECT_EQ(shown.Host(), &_board.ItemOf(*picture));
  EXPECT_NEAR(shown.mapRectToScene(shown.boundingRect()).width(), 200, 1);
}

TEST_F(Attaching, ANoteWaitsForNothingThatComesElsewhere) {
  BoardItem& picture = show({{300, 300}, {400, 400}});
  BoardItem& note = showNote({{300, 800}, {100, 50}});
  const auto other = card();
  Testing::WaitFor(other->EnsurePreparedAsync());
  const auto coming = _board.Project->CreateWorkspaceInstance(
      other, ItemInstanceShowSource{InitialStateSource::UserInteraction, {0.8, 0.5}});
  Testing::Settle();
  drag({300, 800}, {300, 300});
  EXPECT_TRUE(_board.ItemOf(*coming).IsManipulatedOrAnimated());
  EXPECT_EQ(note.Host(), &picture);
}

TEST_F(Attaching, ANoteCoversTheButtonsOfItsHostButNotItsOpenMenu) {
  int rolls = 0;
  _board.Services->PluginActions = [&] {
    const auto roll = MakeShared<MenuAction>("roll");
    roll->SetLabel("Roll");
    roll->OnAction([&] { ++rolls; });
    return MenuAction::List{roll};
  };
  BoardItem& host = show({{640, 400}, {700, 350}});
  BoardItem& note = showNote({{500, 150}, {900, 450}});
  const QPointF close = partOf(host, "closeButton")->mapToScene({24, 24});
  drag({500, 100}, {640, 375});
  ASSERT_EQ(note.Host(), &host);
  _hands.Tap(close);
  _board.Rest();
  ASSERT_EQ(_board->AllItems(), (std::vector{&host, &note}));

  host.ViewModel().Menu()->ShortcutActions()[0]->Invoke();
  partOf(host, "menuContainer");
  _hands.Tap("Roll");
  EXPECT_EQ(rolls, 1);
}

TEST_F(Attaching, ACorkBoardCanBeClosedWhereANoteLiesInItsCorner) {
  BoardItem& cork = showCork({{640, 400}, {700, 350}});
  BoardItem& note = showNote({{150, 150}, {200, 100}});
  const QPointF close = partOf(cork, "closeButton")->mapToScene({24, 24});
  drag({150, 170}, close + QPointF(-40, 55));
  ASSERT_EQ(note.Host(), &cork);
  _hands.Tap(close);
  _board.Rest();
  EXPECT_TRUE(_board->AllItems().empty());
}

TEST_F(Attaching, WhatHasLeftTheBoardWithItsHostLeavesNoButtonsThere) {
  show({{640, 400}, {600, 600}});
  BoardItem& note = showNote({{160, 100}, {300, 150}});
  drag({150, 100}, {640, 620});
  EXPECT_TRUE(partOf(note, "closeButton"));
  drag({500, 200}, {500, 500});
  EXPECT_FALSE(partOf(note, "closeButton"));
  drag({500, 500}, {500, 200});
  EXPECT_TRUE(partOf(note, "closeButton"));
}

TEST_F(Attaching, AFamilyComesBackInItsOrderAtAnyDepthAndOnItsPage) {
  const auto host = instanceOf(show({{700, 400}, {1000, 500}}));
  const auto first = instanceOf(showNote({{100, 60}, {200, 100}}));
  const auto second = instanceOf(showNote({{400, 60}, {200, 100}}));
  const auto onSecond = instanceOf(showNote({{700, 60}, {100, 50}}));
  drag({100, 60}, {400, 400});
  drag({400, 60}, {800, 400});
  drag({700, 60}, {800, 400});
  _hands.Press(0, {400, 400});
  _hands.Slide({{0, {403, 400}}}, 2);  // A trembling tap.
  _hands.Lift(0);

  const auto family = [&] {
    QStringList ids;
    for (BoardItem* item : _board->AllItems()) ids << item->Instance().Id();
    return ids;
  };
  const QStringList expected{host->Id(), second->Id(), onSecond->Id(), first->Id()};
  EXPECT_EQ(family(), expected);
  _board.ShowAnew();
  EXPECT_EQ(family(), expected);

  host->ChangeCurrentPage("1");
  EXPECT_EQ(family(), QStringList{host->Id()});
  host->ChangeCurrentPage("0");
  _board.Rest();
  ASSERT_EQ(family(), expected);
  EXPECT_EQ(_board->AllItems()[2]->mapToScene({50, 25}), QPointF(800, 400));
  EXPECT_EQ(_board->AllItems()[3]->mapToScene({100, 50}), QPointF(400, 400));
}

TEST_F(Attaching, WhatSomebodyCarriesStaysInTheirHandsWhenItsPageTurnsOrItsHostCloses) {
  const std::pair<const char*, std::function<void(BoardItem&)>> ways[] = {
      {"turned", [](BoardItem& host) { host.Instance().ChangeCurrentPage("1"); }},
      {"closed", [](BoardItem& host) { host.Instance().RequestClose(); }},
  };
  for (const auto& [why, leave] : ways) {
    BoardItem& host = show({{800, 400}, {600, 300}, 90});
    BoardItem& note = showNote({{200, 200}, {200, 100}});
    drag({200, 200}, {800, 300});
    ASSERT_EQ(note.Host(), &host);
    const auto instance = instanceOf(note);

    _hands.Press(0, {800, 300});
    _hands.Slide({{0, {700, 300}}});
    EXPECT_EQ(note.Host(), &host) << "not earlier than it must";
    leave(host);
    Testing::Settle();
    ASSERT_EQ(&_board.ItemOf(*instance), &note) << why;
    EXPECT_FALSE(note.Host());
    EXPECT_EQ(note.mapToScene({100, 50}), QPointF(700, 300)) << why;
    _hands.Slide({{0, {300, 600}}});
    _hands.Pause(1s);
    _hands.Lift(0);
    _board.Rest();
    EXPECT_THAT(recordOf(note), LiesAt({300, 600}, {200, 100})) << why;
    EXPECT_FALSE(instance->Parent());
    for (BoardItem* item : _board->AllItems()) _board.Project->RemoveFromWorkspace(instanceOf(*item));
  }
}

TEST_F(Attaching, OfNotesLikeTilesOnARoofOnlyTheClosedOneGoesAlsoWhileSomebodyWritesOnTheNext) {
  BoardItem& cork = showCork({{500, 400}, {800, 400}});
  std::vector<BoardItem*> roof;
  for (const double x : {250, 400, 550, 700}) {
    BoardItem& note = showNote({{1100, 100}, {200, 100}});
    drag({1100, 100}, {x, 400});
    ASSERT_EQ(note.Host(), roof.empty() ? &cork : roof.back());
    roof.push_back(&note);
  }
  const auto sticker = instanceOf(show({{1100, 100}, {100, 50}}, R"({"isSticker": true})"));
  drag({1100, 100}, {380, 420});
  ASSERT_EQ(_board.ItemOf(*sticker).Host(), roof[1]);

  const auto* ink = new FakeInk(*roof[2]);
  _hands.PenTo({580, 420});
  roof[1]->ViewModel().RequestClose();
  _board.Rest();
  _hands.PenTo({590, 430});
  _hands.LiftPen();
  EXPECT_EQ(ink->Finished.size(), 1);
  EXPECT_THAT(_board->AllItems(), ElementsAre(&cork, roof[0], roof[2], roof[3]));
  EXPECT_EQ(roof[2]->Host(), &cork);
  EXPECT_EQ(roof[2]->mapToScene({100, 50}), QPointF(550, 400));
  EXPECT_EQ(roof[3]->mapToScene({100, 50}), QPointF(700, 400));
}

TEST_F(Attaching, ANoteDoesNotLeaveItsClosingHostForWhatCoversBoth) {
  BoardItem& host = showNote({{500, 450}, {700, 500}});
  BoardItem& note = showNote({{1100, 100}, {200, 100}});
  drag({1100, 100}, {500, 500});
  ASSERT_EQ(note.Host(), &host);
  show({{500, 450}, {400, 300}});
  host.ViewModel().RequestClose();
  _board.Rest();
  EXPECT_FALSE(note.Host());
}

TEST_F(Attaching, AFingerOnAControlOfANoteDoesNotHelpToCarryItsHost) {
  BoardItem& host = show({{700, 400}, {800, 400}}, "{}", "BoardButton { width: 100; height: 100 }");
  BoardItem& note = show({{200, 150}, {300, 150}}, R"({"canStick": true})",
                         "BoardButton { objectName: 'button'; x: 20; y: 20; width: 100; height: 60 }");
  drag({250, 180}, {750, 400});
  ASSERT_EQ(note.Host(), &host);
  const struct {
    const char* Why;
    QPointF Place;
    bool Helps;
  } cases[] = {
      {"on the note's button", partOf(note, "button")->mapToScene({50, 30}), false},
      {"beside it", note.mapToScene({250, 130}), true},
      {"on the host's own button", host.mapToScene({50, 50}), true},
  };
  for (const auto& c : cases) {
    const QPointF hand = host.mapToScene({600, 350}), way(20, 20);
    _hands.Press(0, hand);
    _hands.Slide({{0, hand + way}});
    _hands.Press(1, c.Place + way);
    const double before = host.Interaction().Shown().Size.width();
    _hands.Slide({{1, c.Place + way + QPointF(-30, -30)}});
    EXPECT_EQ(host.Interaction().Shown().Size.width() > before + 5, c.Helps) << c.Why;
    _hands.Slide({{1, c.Place + way}});
    _hands.Lift(1);
    _hands.Slide({{0, hand}});
    _hands.Pause(1s);
    _hands.Lift(0);
    _board.Rest();
  }
}

TEST_F(Attaching, TheBoardFollowsWhatOthersAttachAndClose) {
  const auto host = instanceOf(show({{700, 400}, {600, 300}}));
  const auto note = instanceOf(showNote({{100, 60}, {200, 100}}));
  const QQuickItem* view = partOf(_board.ItemOf(*note), "card");
  note->AttachTo(host);
  EXPECT_EQ(_board.ItemOf(*note).Host(), &_board.ItemOf(*host));
  EXPECT_EQ(partOf(_board.ItemOf(*note), "card"), view);
  _board.Project->RemoveFromWorkspace(note);
  EXPECT_EQ(_board->AllItems().size(), 1);
}

TEST_F(Attaching, APinHoldsAnItemOnACorkBoardUntilItIsPulled) {
  BoardItem& cork = showCork({{900, 400}, {600, 300}});
  BoardItem& photo = show({{200, 200}, {300, 150}});
  EXPECT_FALSE(partOf(photo, "pinButton"));
  drag({200, 200}, {900, 400});
  EXPECT_FALSE(partOf(photo, "tapeButton"));
  EXPECT_EQ(partOf(photo, "pinButton")->width(), 30);
  tap(photo, "pinButton");
  EXPECT_EQ(photo.Instance().Parent(), instanceOf(cork));
  EXPECT_FALSE(partOf(photo, "closeButton"));

  drag({900, 420}, {700, 420});
  EXPECT_THAT(cork.Geometry(), LiesAt({700, 400}, {600, 300})) << "it hands the drag to its host";
  photo.Instance().Show({});
  _board.Rest();
  EXPECT_TRUE(photo.Fastening().IsPinned());

  const auto instance = instanceOf(photo);
  _board.ShowAnew();
  BoardItem& again = _board.ItemOf(*instance);
  tap(again, "pinButton");
  EXPECT_FALSE(again.Host());
  EXPECT_TRUE(partOf(again, "closeButton"));
}

TEST_F(Attaching, ARefusedPinLeavesTheItemFree) {
  showCork({{600, 400}, {800, 400}});
  BoardItem& photo = show({{600, 400}, {300, 150}});
  new FakeInk(photo);
  photo.Instance().SetCurrentInk({.Input = Ink::InkInput::Touch});
  _hands.Press(0, {600, 400});  // A stroke begins.
  photo.Fastening().TogglePin();
  EXPECT_FALSE(photo.IsHeld());
  EXPECT_TRUE(photo.CanClose());
}

TEST_F(Attaching, TapeIsOfferedOverASheetIfTheSettingsAllowAndBecomesAPinOnCork) {
  BoardItem& cork = showCork({{640, 400}, {600, 300}});
  BoardItem& sheet = showSheet({{160, 150}, {300, 150}});
  BoardItem& photo = show({{160, 180}, {200, 100}});
  for (const bool isAllowed : {false, true}) {
    _board.Services->Values.EnableTape = isAllowed;
    _board.Services->SettingsChanged.Raise();
    EXPECT_EQ(partOf(photo, "tapeButton") != nullptr, isAllowed);
  }
  tap(photo, "tapeButton");
  EXPECT_EQ(photo.Host(), &sheet);
  _board.Clock.Advance(5s);
  EXPECT_TRUE(partOf(photo, "tapeButton"));

  photo.Instance().Show({});  // Brings it to the middle of the board.
  _board.Rest();
  EXPECT_EQ(photo.Instance().Parent(), instanceOf(cork));
  EXPECT_TRUE(photo.Fastening().IsPinned());
}

TEST_F(Attaching, SaysThatAnItemHasLeftTheSelection) {
  struct Notices final : Framework::INoticeService {
    int Count = 0;
    void Tell(QString, std::function<void()>) override { ++Count; }
    void TakeBack(const QString&) override {}
  };
  const auto notices = std::make_shared<Notices>();
  Framework::Ioc::Instance().RegisterInstance<Framework::INoticeService>(notices);
  showCork({{640, 400}, {600, 300}});
  BoardItem& photo = show({{640, 400}, {200, 100}});
  for (const int expected : {0, 1}) {
    photo.Fastening().TogglePin();
    EXPECT_TRUE(photo.IsHeld());
    EXPECT_EQ(notices->Count, expected);
    photo.Fastening().TogglePin();
    _board.Project->AddToFavorites(photo.Instance().Instance());
  }
}

TEST_F(Attaching, AFingerOnANoteJoinsThePinchOfItsHost) {
  BoardItem& host = show({{600, 400}, {600, 300}});
  BoardItem& note = showNote({{100, 100}, {200, 100}});
  drag({100, 100}, {700, 400});
  _hands.Press(0, {400, 400});
  _hands.Press(1, {700, 400});
  _hands.Slide({{1, {850, 400}}});
  _hands.Pause(1s);
  _hands.Lift(0), _hands.Lift(1);
  EXPECT_EQ(host.size(), QSizeF(900, 450));
  EXPECT_THAT(recordOf(note), LiesAt({600, 225}, {300, 150}));
}

TEST_F(Attaching, AllSortsOfChromeShowSideBySide) {
  const QString cork = R"(color: "#B98A55")", note = R"(color: "#FFD826")", photo = R"(color: "#4C8FBF")";
  show({{350, 260}, {640, 320}, -2}, R"({"cork": true})", cork);
  show({{920, 560}, {600, 300}, 2}, R"({"sheet": true})");
  BoardItem& pinned = show({{220, 240}, {280, 140}, -6}, "{}", photo);
  show({{510, 330}, {280, 140}, 3}, "{}", photo);
  BoardItem& taped = show({{800, 560}, {280, 140}, -3}, "{}", photo);
  show({{1100, 100}, {300, 150}}, R"({"canStick": true})", note);
  show({{250, 620}, {360, 180}}).Instance().ReportError("The file is gone.");
  drag({1100, 100}, {1100, 660});
  tap(pinned, "pinButton");
  tap(taped, "tapeButton");
  taped.Host()->Instance().StartRemoteControl(Theme("#00A0FF"));
  EXPECT_TRUE(partOf(*taped.Host(), "remoteControlOverlay"));
  _hands.SavePicture("board");
}

}  // namespace
}  // namespace Ivra::UI
