#include <QRandomGenerator>

#include "Cards.h"
#include "Support/LogRecorder.h"

namespace Ivra::UI {
namespace {

using BoardHands = Cards;

const QString button = "BoardButton { x: 20; y: 20; width: 100; height: 100; onClicked: card.clicks++ }";

int clicksOn(const BoardItem& item) { return item.Content().View()->property("clicks").toInt(); }

TEST_F(BoardHands, PeopleDragPinchAndPressAtTheSameTime) {
  BoardItem& dragged = show({{250, 150}, {400, 200}});
  BoardItem& pinched = show({{900, 200}, {400, 200}});
  BoardItem& pressed = show({{250, 650}, {400, 200}}, "{}", button);
  BoardItem& moused = show({{900, 650}, {400, 200}});
  const QString record = dragged.Instance().Data().GetValue("board.position", "");

  _hands.Press(0, {250, 150});
  _hands.Press(1, {800, 200});
  _hands.Press(2, {900, 200});
  _hands.MousePress({900, 650});
  _hands.Slide({{0, {300, 300}}, {2, {950, 200}}});
  _hands.Tap({100, 600});
  _hands.MouseMove({950, 600});
  EXPECT_EQ(dragged.mapToScene({200, 100}), QPointF(300, 300));
  EXPECT_EQ(dragged.Instance().Data().GetValue("board.position", ""), record) << "nothing is written meanwhile";
  EXPECT_EQ(pinched.size(), QSizeF(400, 200)) << "nor laid out";

  _hands.Pause(1s);
  for (const int finger : {0, 1, 2}) _hands.Lift(finger);
  _hands.MouseRelease();
  EXPECT_THAT(recordOf(dragged), LiesAt({300, 300}, {400, 200}));
  EXPECT_THAT(recordOf(pinched), LiesAt({950, 200}, {600, 300}));
  EXPECT_THAT(recordOf(moused), LiesAt({950, 600}, {400, 200}));
  EXPECT_EQ(clicksOn(pressed), 1);
}

TEST_F(BoardHands, ADragFromAControlMovesTheItemAndClicksNothing) {
  for (const QString& control : {button, QString("TapHandler { onTapped: card.clicks++ }")}) {
    BoardItem& item = show({{300, 300}, {400, 200}}, "{}", control);
    drag({150, 250}, {450, 450});
    EXPECT_THAT(item.Geometry(), LiesAt({600, 500}, {400, 200}));
    EXPECT_EQ(clicksOn(item), 0);
    _hands.Tap({450, 450});
    EXPECT_EQ(clicksOn(item), 1);
  }
}

TEST_F(BoardHands, ASliderKeepsItsDragsAndACoverKeepsAll) {
  BoardItem& item = show({{300, 300}, {400, 200}}, "{}", R"(
      SliderEx { y: 20; width: 400; minimum: 0; maximum: 10; onMoved: v => card.clicks = v })");
  drag({150, 245}, {600, 245});
  EXPECT_EQ(clicksOn(item), 10);

  QQmlComponent cover(&_hands.Engine());
  cover.setData("import Ivra.Framework.UI; InputShield { width: 1280; height: 800 }", {});
  const std::unique_ptr<QObject> shield(
      cover.createWithInitialProperties({{"parent", QVariant::fromValue(_hands.Window().contentItem())}}));
  const auto* ink = new FakeInk(item);
  drag({300, 350}, {600, 600});
  _hands.PenTap({300, 350});
  EXPECT_THAT(item.Geometry(), LiesAt({300, 300}, {400, 200}));
  EXPECT_TRUE(ink->Finished.empty());
}

TEST_F(BoardHands, AListKeepsItsDragsWhileItHasSomethingToScroll) {
  BoardItem& item = show({{600, 400}, {400, 200}}, "{}",
                         "Flickable { objectName: 'list'; anchors.fill: parent; contentHeight: 900 }");
  QQuickItem* list = partOf(item, "list");
  drag({600, 480}, {600, 320});
  EXPECT_GT(list->property("contentY").toDouble(), 100);
  EXPECT_THAT(item.Geometry(), LiesAt({600, 400}, {400, 200}));

  list->setProperty("contentHeight", 100);
  drag({600, 480}, {600, 320});
  EXPECT_THAT(item.Geometry(), LiesAt({600, 240}, {400, 200}));
  EXPECT_FALSE(list->property("dragging").toBool());
}

TEST_F(BoardHands, APageThatIsTypedOnScrollsAlsoWhereFingersDraw) {
  BoardItem& page = show({{600, 400}, {400, 200}}, "{}",
                         "Flickable { objectName: 'page'; anchors.fill: parent; contentHeight: 900 }");
  const auto* ink = new FakeInk(page);
  page.Interaction().StartTextInput({});
  _board.Project->SetDefaultInk({.Input = Ink::InkInput::Touch});
  drag({600, 480}, {600, 320});
  EXPECT_GT(partOf(page, "page")->property("contentY").toDouble(), 100);
  EXPECT_TRUE(ink->Finished.empty());
}

TEST_F(BoardHands, AFingerIsFeltWhereverItLandsWhileAnotherScrollsAList) {
  for (const auto [scrolling, other] : {std::pair(0, 1), std::pair(1, 0)}) {
    BoardItem& list = show({{300, 400}, {400, 200}}, "{}", R"(
        Flickable { objectName: "list"; anchors.fill: parent; contentHeight: 900
            Column { Repeater { model: 9; BoardButton { width: 400; height: 100; onClicked: card.clicks++ } } } })");
    BoardItem& dragged = show({{900, 300}, {400, 200}});
    BoardItem& pressed = show({{900, 600}, {400, 200}}, "{}", button);
    _hands.Press(scrolling, {300, 480});
    _hands.Slide({{scrolling, {300, 420}}});
    _hands.Press(other, {900, 300});
    _hands.Slide({{scrolling, {300, 360}}, {other, {950, 350}}});
    _hands.Pause(1s);
    _hands.Lift(other);
    _hands.Press(other, {750, 550});
    _hands.Lift(other);
    EXPECT_THAT(dragged.Geometry(), LiesAt({950, 350}, {400, 200}));
    EXPECT_EQ(clicksOn(pressed), 1);
    const double before = partOf(list, "list")->property("contentY").toDouble();
    _hands.Slide({{scrolling, {300, 320}}});
    EXPECT_NEAR(partOf(list, "list")->property("contentY").toDouble(), before + 40, 1)
        << "the list has kept its finger";
    _hands.Lift(scrolling);
    EXPECT_EQ(clicksOn(list), 0);
    for (BoardItem* item : {&list, &dragged, &pressed}) item->Discard();
  }
}

TEST_F(BoardHands, AFingerWhoseReleaseGotLostIsForgottenAtTheNextTouch) {
  struct Thief final : QObject {
    bool eventFilter(QObject*, QEvent* event) override { return event->type() == QEvent::TouchEnd; }
  };
  BoardItem& item = show({{600, 400}, {400, 200}});
  _hands.Press(0, {500, 400});
  _hands.Slide({{0, {550, 400}}});
  {
    Thief thief;
    _hands.Window().installEventFilter(&thief);
    _hands.Pause(1s);
    _hands.Lift(0);
  }
  _hands.Press(1, {700, 400});
  _hands.Slide({{1, {700, 500}}});
  _hands.Pause(1s);
  _hands.Lift(1);
  EXPECT_THAT(recordOf(item), LiesAt({650, 500}, {400, 200}));
}

TEST_F(BoardHands, ADragOverTheViewOfACustomInteractionPressesNoButtonInIt) {
  struct Turning final : Sdk::ICustomManipulationHandler {
    QPointF Turned;
    void OnEnter(const Sdk::InteractionState&) override {}
    void OnLeave(const Sdk::InteractionState&) override {}
    void ApplyManipulationDelta(QPointF way, bool) override { Turned += way; }
  };
  const auto view = std::make_shared<Turning>();
  BoardItem& item = show({{300, 300}, {400, 200}}, "{}", button + R"(
      SliderEx { y: 140; width: 400; minimum: 0; maximum: 100; onMoved: v => card.clicks = v })");
  item.Interaction().StartCustomInteraction({view});
  drag({150, 250}, {180, 250});
  EXPECT_EQ(clicksOn(item), 0);
  EXPECT_EQ(view->Turned, QPointF(30, 0));
  drag({150, 364}, {600, 364});
  EXPECT_EQ(clicksOn(item), 100) << "a slider keeps its finger";
  EXPECT_EQ(view->Turned, QPointF(30, 0));
  _hands.Tap({150, 250});
  EXPECT_EQ(clicksOn(item), 101);
}

TEST_F(BoardHands, TheWheelZoomsAboutTheMouseButNotThroughAList) {
  BoardItem& item =
      show({{600, 400}, {400, 200}, 90}, "{}", "Flickable { x: 200; width: 200; height: 200; contentHeight: 201 }");
  _hands.Wheel({600, 500}, 1);
  _board.Rest();
  _hands.Wheel({600, 300}, 1);
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({600, 425}, {500, 250}, 90));
}

TEST_F(BoardHands, TheWheelBringsForwardWhatItEnlarges) {
  const BoardItem& below = show({{500, 400}, {400, 200}});
  const BoardItem& neighbour = show({{800, 400}, {400, 200}});
  ASSERT_LT(below.ZIndex(), neighbour.ZIndex());
  _hands.Wheel({400, 400}, 1);
  EXPECT_GT(below.ZIndex(), neighbour.ZIndex());
}

TEST_F(BoardHands, AnItemThrownOverTheEdgeClosesUnlessItMayNot) {
  BoardItem& kept = show({{600, 200}, {400, 200}}, R"({"table": {"noClose": true}})");
  show({{600, 600}, {400, 200}});
  for (const double y : {200, 600}) {
    _hands.Press(0, {600, y});
    _hands.Slide({{0, {1000, y}}});
    _hands.Lift(0);
  }
  _board.Rest();
  EXPECT_THAT(_board->AllItems(), testing::ElementsAre(&kept));
  EXPECT_THAT(recordOf(kept), LiesAt({1280, 200}, {400, 200}));
}

TEST_F(BoardHands, PensDrawOverButtonsAndNeverMoveAnItem) {
  BoardItem& paper = show({{300, 300}, {400, 200}}, "{}", button);
  BoardItem& plain = show({{900, 300}, {400, 200}});
  const auto* ink = new FakeInk(paper);
  _hands.PenTo({150, 250}, 0.25);
  _hands.PenTo({.Number = 1, .IsEraser = true}, {400, 350});
  _hands.PenTo({700, 700}, 0.75);
  _hands.LiftPen();
  _hands.LiftPen({.Number = 1, .IsEraser = true});
  _hands.PenTo({900, 300});
  _hands.PenTo({900, 600});
  _hands.LiftPen();

  ASSERT_EQ(ink->Finished.size(), 2);
  ASSERT_EQ(ink->Finished[0].size(), 2);
  EXPECT_EQ(ink->Finished[0][1].ScenePosition, QPointF(700, 700));
  EXPECT_EQ(ink->Finished[0][1].Pressure, 0.75);
  EXPECT_TRUE(ink->Finished[1][0].IsEraser);
  EXPECT_EQ(clicksOn(paper), 0);
  EXPECT_THAT(paper.Geometry(), LiesAt({300, 300}, {400, 200}));
  EXPECT_THAT(plain.Geometry(), LiesAt({900, 300}, {400, 200}));
}

TEST_F(BoardHands, TheHandThatWritesPressesNothingAndAnotherFarAwayDoes) {
  BoardItem& paper = show({{300, 300}, {400, 200}});
  new FakeInk(paper);
  BoardItem& below = show({{300, 520}, {400, 200}}, "{}", button);
  BoardItem& away = show({{1000, 520}, {400, 200}}, "{}", button);
  QQmlComponent bar(&_hands.Engine());
  bar.setData("import Ivra.Framework.UI; BoardButton { property int clicks; x: 20; y: 300; onClicked: clicks++ }", {});
  const std::unique_ptr<QObject> pageButton(
      bar.createWithInitialProperties({{"parent", QVariant::fromValue(_hands.Window().contentItem())}}));
  const QPointF hand(150, 470), other(850, 470), onPage(40, 320);
  _hands.Pause(2h);
  const auto write = [&] {
    _hands.PenTo({150, 350});
    _hands.PenTo({160, 350});
    _hands.LiftPen();
  };
  _hands.Press(0, hand);
  _hands.Press(1, other);
  _hands.Press(2, onPage);
  _hands.Pause(300ms);
  write();
  _hands.Move(2, onPage + QPointF(1, 0));
  _hands.Lift(2);
  _hands.Lift(0);
  _hands.Lift(1);
  EXPECT_EQ(clicksOn(below), 0);
  EXPECT_EQ(clicksOn(away), 1);
  _hands.Tap(hand);
  _hands.Tap(onPage);
  EXPECT_EQ(clicksOn(below), 1) << "once the pen is gone";
  EXPECT_EQ(pageButton->property("clicks"), 1);
  _hands.Pause(-1h);
  _hands.Tap(hand);
  EXPECT_EQ(clicksOn(below), 2) << "X counts from 0 again after 50 days";
}

TEST_F(BoardHands, AColleagueTapsAndDragsRightBesideAPenThatDraws) {
  BoardItem& paper = show({{300, 300}, {400, 200}});
  new FakeInk(paper);
  BoardItem& tapped = show({{300, 520}, {400, 200}}, "{}", button);
  BoardItem& slid = show({{720, 300}, {400, 200}}, "{}", R"(
      SliderEx { y: 20; width: 400; minimum: 0; maximum: 10; onMoved: v => card.clicks = v })");
  _hands.PenTo({450, 350});
  _hands.Press(0, {570, 245});
  _hands.Press(1, {150, 470});
  for (int step = 0; step < 20; ++step) {
    _hands.PenTo({450.0 - step, 350});
    _hands.Move(0, {570.0 + 20 * step, 245});
    if (step == 3) _hands.Lift(1);
    _hands.Pause(20ms);
  }
  _hands.Lift(0);
  _hands.LiftPen();
  EXPECT_EQ(clicksOn(tapped), 1);
  EXPECT_EQ(clicksOn(slid), 10);
}

TEST_F(BoardHands, WithTouchInkFingersDrawOverTheContentButStillPressTheChrome) {
  BoardItem& paper = show({{300, 300}, {400, 200}}, "{}", button);
  const auto* ink = new FakeInk(paper);
  paper.Instance().SetCurrentInk({.Input = Ink::InkInput::Touch});
  drag({150, 250}, {400, 350});
  EXPECT_EQ(ink->Finished.size(), 1);
  EXPECT_EQ(clicksOn(paper), 0);
  EXPECT_THAT(paper.Geometry(), LiesAt({300, 300}, {400, 200}));
  tap(paper, "closeButton");
  EXPECT_TRUE(_board->AllItems().empty());
}

TEST_F(BoardHands, AFingerMayStillBeOnAnItemThatIsGone) {
  show({{300, 300}, {400, 200}});
  _hands.Press(0, {300, 300});
  _board.Project->RemoveFromWorkspace(_board.Project->Workspace().Snapshot().back());
  _hands.Slide({{0, {400, 300}}});
  _hands.Lift(0);
  EXPECT_TRUE(_board->AllItems().empty());
}

/// Ten fingers, two pens and a mouse do whatever occurs to them, while items come and go.
class Monkey : public Cards, public testing::WithParamInterface<quint32> {
 protected:
  void act() {
    switch (below(20)) {
      case 0:
        return add();
      case 1:
        return meddle();
      case 2:
        return below(8) == 0 ? cancelTouches() : _hands.Wheel(onAnItem(), below(2) ? 1 : -1);
      case 3:
      case 4:
        return usePen({.Number = below(2)});
      case 5:
      case 6:
        return useMouse();
      case 7:
      case 8:
        return pass(Milliseconds(below(400)));
      case 9:
      case 10:
        return liftAll();
      default:
        return useFinger(below(10));
    }
  }

  void add() {
    static const char* const kinds[] = {"{}",
                                        R"({"canStick": true})",
                                        R"({"isSticker": true})",
                                        R"({"cork": true})",
                                        R"({"sheet": true})",
                                        R"({"slow": true})"};
    if (_board->AllItems().size() > 12) return;
    const ItemInstanceShowSource from{.RelativePosition = {_random.bounded(1.0), _random.bounded(1.0)}};
    const auto added = _board.Project->CreateWorkspaceInstance(card(kinds[below(6)], button), from);
    Testing::Settle();
    if (const BoardItem* item = _board->ItemOf(*added)) new FakeInk(*item);
  }

  void liftAll() {
    if (below(2)) _hands.Pause(100ms);
    for (const auto& [finger, place] : std::exchange(_fingers, {})) _hands.Lift(finger);
  }

  void leave() {
    liftAll();
    for (const int pen : _pens) _hands.LiftPen({.Number = pen});
    if (_mouseIsDown) _hands.MouseRelease();
  }

 private:
  int below(int limit) { return _random.bounded(limit); }
  QPointF near(QPointF place) { return place + QPointF(below(240) - 120, below(240) - 120); }
  BoardItem* anyItem() {
    const std::vector<BoardItem*> all = _board->AllItems();
    return all.empty() ? nullptr : all[below(static_cast<int>(all.size()))];
  }
  QPointF onAnItem() {
    const BoardItem* item = anyItem();
    const QPointF place = near(item ? item->mapToScene(item->boundingRect().center()) : QPointF(640, 400));
    return {std::clamp(place.x(), 1., 1278.), std::clamp(place.y(), 1., 798.)};
  }

  void pass(Milliseconds time) {
    _hands.Pause(time);
    _board.Clock.Advance(time);
  }

  void meddle() {
    BoardItem* item = anyItem();
    if (!item) return;
    switch (below(8)) {
      case 0:
        return item->Instance().RequestClose();
      case 1:
        return item->ZoomToFit();
      case 2:
        return (void)item->Instance().ChangeCurrentPage(QString::number(below(2)));
      case 3:
        return item->Instance().SetAspectRatio(0.5 + _random.bounded(2.0));
      case 4:
        return item->Instance().SetCurrentInk({.Input = Ink::InkInput::Touch});
      case 5:
        return item->Fastening().TogglePin();
      default:
        return item->Fastening().ToggleTape();
    }
  }

  void useFinger(int finger) {
    if (!_fingers.contains(finger)) _hands.Press(finger, _fingers[finger] = onAnItem());
    for (auto& [id, place] : _fingers) place = near(place);
    _hands.Slide(_fingers, 2);
    if (below(3) > 0) return;
    _hands.Lift(finger);
    _fingers.erase(finger);
  }

  void cancelTouches() {
    _hands.CancelTouches();
    _fingers.clear();
  }

  void usePen(Testing::WindowDriver::Pen pen) {
    _hands.PenTo(pen, onAnItem());
    _pens.insert(pen.Number);
    if (below(3) == 0) return;
    _hands.LiftPen(pen);
    _pens.erase(pen.Number);
  }

  void useMouse() {
    if (!std::exchange(_mouseIsDown, true)) return _hands.MousePress(onAnItem());
    _hands.MouseMove(onAnItem());
    _mouseIsDown = below(2);
    if (!_mouseIsDown) _hands.MouseRelease();
  }

  QRandomGenerator _random{GetParam()};
  std::map<int, QPointF> _fingers;
  std::set<int> _pens;
  bool _mouseIsDown = false;
};

TEST_P(Monkey, LeavesEveryItemIdleWhereItsRecordSays) {
  const Testing::LogRecorder log;
  for (int i = 0; i < 8; ++i) add();
  for (int i = 0; i < 600; ++i) {
    act();
    if (i == 300) _preparation.SetResult();
  }
  leave();
  _board.Clock.Advance(30s);

  EXPECT_EQ(_board->AllItems().size(), _board.Project->AllWorkspaceInstances().size());
  for (BoardItem* item : _board->AllItems()) {
    EXPECT_EQ(item->Instance().InteractionState().Name, "IdleState");
    EXPECT_FALSE(item->Interaction().IsTouched());
    EXPECT_THAT(item->Interaction().Shown(), IsAt(recordOf(*item)));
    EXPECT_EQ(item->Instance().Parent(), item->Host() ? instanceOf(*item->Host()) : nullptr);
    EXPECT_TRUE(item->isVisible() && item->opacity() == 1);
    EXPECT_TRUE(!item->IsHeld() || item->Host());
  }
  EXPECT_THAT(log.Lines(Framework::LogEntryLevel::Error), testing::IsEmpty());
}

/// IVRA_MONKEYS sends more of them.
INSTANTIATE_TEST_SUITE_P(Board, Monkey,
                         testing::Range<quint32>(0, std::max(2, qEnvironmentVariableIntValue("IVRA_MONKEYS"))));
/// Lays two items onto each other in turn between two frames.
INSTANTIATE_TEST_SUITE_P(Swapping, Monkey, testing::Values(46));

}  // namespace
}  // namespace Ivra::UI
