#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"
#include "Near.h"
#include "Support/ManualClock.h"

namespace Ivra::UI {
namespace {

using testing::ElementsAre;

/// A sheet of 400 × 200 in the middle of a board of 2000 × 1000, which notes what is done to it.
struct Sheet final : IInteractiveItem, IInkSurface {
  Placement Place{{1000, 500}, {400, 200}};
  MotionLimits Rules{.Board = {2000, 1000}};
  Motion Live;
  double Opacity = 1;
  int Commits = 0, Saves = 0;
  bool Held = false, Closable = false, Closed = false, ControlsWork = true;
  bool Writable = true, PenDisabled = false, TouchInk = false, TouchTimeout = true;
  std::set<PointerId> Strokes;

  const Placement& Geometry() const override { return Place; }
  MotionLimits Limits() const override { return Rules; }
  bool IsHeld() const override { return Held; }
  void ShowLive(const Motion& motion, double opacity) override { Live = motion, Opacity = opacity; }
  void SetRelativeTransform(const Motion& motion) override { Place = Place.After(motion), ++Commits; }
  void CancelInteractiveElements() override { ControlsWork = false; }
  void ResumeInteractiveElements() override { ControlsWork = true; }
  void MarkLastManipulated() override {}
  bool CanClose() const override { return Closable; }
  void RequestClose() override { Closed = true; }
  IInkSurface* InkSurface() const override { return const_cast<Sheet*>(this); }
  bool IsPenDisabled() const override { return PenDisabled; }
  bool HasTouchInk() const override { return TouchInk; }
  bool HasTouchTimeout() const override { return TouchTimeout; }
  void ResetInkToPen() override { TouchInk = false; }
  void SaveInk() override { ++Saves; }

  bool IsInputEnabled() const override { return Writable; }
  void StartStrokeInput(const Pointer& pointer) override { Strokes.insert(pointer.Id); }
  void UpdateStrokeInput(const Pointer& pointer) override { EXPECT_TRUE(Strokes.contains(pointer.Id)); }
  void EndStrokeInput(PointerId pointer) override { EXPECT_EQ(Strokes.erase(pointer), 1); }
};

struct Content final : Sdk::ICustomManipulationHandler, Sdk::ITextInput {
  std::vector<std::string> Told;
  QPointF Dragged;
  bool Glided = false;

  void OnEnter(const Sdk::InteractionState& previous) override { Told.push_back("from " + std::string(previous.Name)); }
  void OnLeave(const Sdk::InteractionState& next) override { Told.push_back("to " + std::string(next.Name)); }
  void ApplyManipulationDelta(QPointF translation, bool inertial) override {
    Dragged += translation, Glided |= inertial;
  }
  void GetFocus() override { Told.push_back("focus"); }
  void ReleaseFocus() override { Told.push_back("blur"); }
};

class Interaction : public testing::Test {
 protected:
  Interaction() { _manager.Rest(); }
  ~Interaction() override { _manager.Cleanup(); }

  std::string_view state() const { return _manager.Current().Name; }

  PressUse press(PointerId id, QPointF place, PointerKind kind = PointerKind::Touch) {
    _down[id] = {.Id = id, .Kind = kind, .Position = place, .Time = _clock.Elapsed()};
    return _manager.OnPointerPressed(_down[id]);
  }
  /// All of them at once, in steps of 10 ms.
  void slide(const std::map<PointerId, QPointF>& ends, Milliseconds time = 200ms) {
    for (auto left = time / 10ms; left > 0; --left) {
      _clock.Advance(10ms);
      std::vector<Pointer> moved;
      for (const auto& [id, end] : ends) {
        _down[id].Position += (end - _down[id].Position) / static_cast<double>(left);
        _down[id].Time = _clock.Elapsed();
        moved.push_back(_down[id]);
      }
      _manager.OnPointersMoved(moved);
    }
  }
  void letGo(PointerId id) {
    _down[id].Time = _clock.Elapsed();
    _manager.OnPointerReleased(_down[id]);
  }
  void lift(PointerId id) {
    _clock.Advance(100ms);
    letGo(id);
  }
  void fling(QPointF velocity) {
    press(0, _sheet.Place.Center);
    slide({{0, _sheet.Place.Center + velocity * 100}}, 100ms);
    letGo(0);
  }
  void runUntil(std::string_view name) {
    for (int i = 0; i < 500 && state() != name; ++i) _clock.Advance(10ms);
    ASSERT_EQ(state(), name);
  }

  Testing::ManualClock _clock;
  FrameTicker _frames;
  Sheet _sheet;
  InteractionManager _manager{_sheet, _frames};
  std::shared_ptr<Content> _content = std::make_shared<Content>();
  std::map<PointerId, Pointer> _down;
};

TEST_F(Interaction, AnItemIsActiveForFiveSecondsAfterEachSignOfLife) {
  _clock.Advance(4s);
  _manager.KeepAlive();
  _clock.Advance(4s);
  EXPECT_EQ(state(), "IdleTimeoutState");
  _clock.Advance(1s);
  EXPECT_EQ(state(), "IdleState");
  EXPECT_EQ(_clock.PendingTimers(), 0);
  press(0, {});
  EXPECT_EQ(state(), "IdleTimeoutState");
}

TEST_F(Interaction, ADragIsShownLiveAndCommittedOnce) {
  press(0, {900, 450});
  slide({{0, {1200, 550}}});
  EXPECT_THAT(_manager.Shown(), LiesAt({1300, 600}, {400, 200}));
  EXPECT_EQ(_sheet.Commits, 0);
  EXPECT_FALSE(_sheet.ControlsWork);

  lift(0);
  EXPECT_THAT(_sheet.Place, LiesAt({1300, 600}, {400, 200}));
  EXPECT_EQ(_sheet.Commits, 1);
  EXPECT_EQ(_sheet.Live, Motion());
  EXPECT_TRUE(_sheet.ControlsWork);
}

TEST_F(Interaction, ATremblingTapMovesNothingButASlowPushDoes) {
  press(0, {1000, 500});
  slide({{0, {1015, 500}}}, 50ms);
  letGo(0);
  EXPECT_EQ(_sheet.Commits, 0);

  press(0, {1000, 500});
  slide({{0, {1005, 500}}});
  lift(0);
  EXPECT_THAT(_sheet.Place, LiesAt({1005, 500}, {400, 200}));
}

TEST_F(Interaction, WhatLiesUnderFingersStaysThereAsTheyJoinPinchTurnAndLeave) {
  press(0, {800, 400});  // On its top left corner.
  slide({{0, {700, 300}}});
  press(1, {1100, 300});
  EXPECT_THAT(_manager.Shown(), LiesAt({900, 400}, {400, 200}));
  slide({{1, {700, 900}}});
  EXPECT_THAT(_manager.Shown(), LiesAt({550, 600}, {600, 300}, 90));
  lift(0);
  slide({{1, {800, 900}}});
  lift(1);
  EXPECT_THAT(_sheet.Place, LiesAt({650, 600}, {600, 300}, 90));
}

TEST_F(Interaction, FingersThatPartOrTurnAboutAStillCentreZoomAndTurn) {
  const auto moveTo = [&](QPointF first, QPointF second) {
    press(0, {950, 500}), press(1, {1050, 500});
    slide({{0, first}, {1, second}});
    lift(0), lift(1);
  };
  moveTo({949, 500}, {1051, 500});
  EXPECT_EQ(_sheet.Commits, 0) << "they only tremble";
  moveTo({900, 500}, {1100, 500});
  EXPECT_THAT(_sheet.Place, LiesAt({1000, 500}, {800, 400}));
  moveTo({1000, 450}, {1000, 550});
  EXPECT_THAT(_sheet.Place, LiesAt({1000, 500}, {800, 400}, 90));
}

TEST_F(Interaction, RulesForbidScalingTurningOrMovingAtAll) {
  _sheet.Rules.NoScale = _sheet.Rules.NoRotate = true;
  press(0, {900, 500}), press(1, {1100, 500});
  slide({{1, {900, 900}}});
  lift(0), lift(1);
  EXPECT_THAT(_sheet.Place, LiesAt({900, 700}, {400, 200}));

  _sheet.Held = true;
  fling({1, 0});
  EXPECT_EQ(state(), "IdleTimeoutState");
  EXPECT_EQ(_sheet.Commits, 1);
}

TEST_F(Interaction, AFlingGlidesUntilItIsCaughtButAShortFlickDoesNot) {
  fling({0.5, 0});
  EXPECT_THAT(_sheet.Place, LiesAt({1050, 500}, {400, 200}));

  fling({1, 0});
  _clock.Advance(200ms);
  const Placement seen = _manager.Shown();
  EXPECT_GT(seen.Center.x(), 1250);
  press(0, seen.Center);
  _clock.Advance(1s);
  EXPECT_THAT(_sheet.Place, IsAt(seen));
}

TEST_F(Interaction, ASlowGlideStopsAtTheEdgeAndAFastOneBouncesAlongIt) {
  _sheet.Place.Center = {1800, 500};
  fling({1, 0});
  _clock.Advance(3s);
  EXPECT_THAT(_sheet.Place, LiesAt({2000, 500}, {400, 200}));

  _sheet.Place.Center = {600, 200};
  fling({-4, 1});
  runUntil("SideBounceState");
  const QPointF hit = _sheet.Place.Center;
  _clock.Advance(100ms);
  EXPECT_LT(_manager.Shown().Center.x(), -30);
  runUntil("IdleTimeoutState");
  EXPECT_THAT(_sheet.Place, LiesAt({0, hit.y() + 50}, {400, 200}));
}

TEST_F(Interaction, AFlingIntoAnyCornerEndsOnTheBoard) {
  for (const QPointF velocity : {QPointF(8, 4), {-8, -4}, {8, -4}, {0, 8}, {1e-9, -8}}) {
    _sheet.Place.Center = {1000, 500};
    fling(velocity);
    runUntil("SideBounceState");
    runUntil("IdleTimeoutState");
    EXPECT_TRUE(QRectF(0, 0, 2000, 1000).contains(_sheet.Place.Center)) << testing::PrintToString(_sheet.Place);
  }
}

TEST_F(Interaction, AThrownItemFadesAndClosesUnlessItIsTouched) {
  _sheet.Closable = true;
  fling({0, -4});
  runUntil("SideBounceState");
  _clock.Advance(500ms);
  EXPECT_LT(_sheet.Opacity, 0.6);
  press(0, _manager.Shown().Center), lift(0);
  _clock.Advance(2s);
  EXPECT_FALSE(_sheet.Closed);
  EXPECT_EQ(_sheet.Opacity, 1);

  fling({0, 5});
  _clock.Advance(2s);
  EXPECT_TRUE(_sheet.Closed);
}

TEST_F(Interaction, ADragThatIsCutShortLeavesNothingDisplaced) {
  press(0, {1000, 500});
  slide({{0, {1300, 500}}});
  _manager.StartTextInput(_content);
  EXPECT_EQ(_sheet.Live, Motion());
  EXPECT_EQ(_sheet.Commits, 0);
  EXPECT_TRUE(_sheet.ControlsWork);
}

TEST_F(Interaction, ACancelledTouchKeepsItsMoveAndFlingsNothing) {
  press(0, {1000, 500});
  slide({{0, {1400, 500}}}, 100ms);
  _manager.OnPointerCanceled(_down[0]);
  EXPECT_THAT(_sheet.Place, LiesAt({1400, 500}, {400, 200}));
}

TEST_F(Interaction, AnAnimationTakesLongerTheFartherItGoes) {
  for (const auto [distance, time] : {std::pair(150., 200ms), {750, 500ms}, {3000, 700ms}}) {
    const Placement before = _sheet.Place;
    _manager.Animate({.Translation = {distance, 0}}, AnimationStyle::Glide);
    EXPECT_THAT(_manager.Shown(), IsAt(before));
    _clock.Advance(time - 1ms);
    EXPECT_EQ(state(), "AnimatingState");
    _clock.Advance(1ms);
    EXPECT_EQ(state(), "IdleTimeoutState");
    EXPECT_EQ(_sheet.Place.Center.x(), before.Center.x() + distance);
  }
}

TEST_F(Interaction, WheelStepsAddUpAboutTheFirstPointAndWithinTheLimits) {
  _manager.ScrollZoom({800, 400}, 1.25);
  _clock.Advance(100ms);
  _manager.ScrollZoom({0, 0}, 1.25);
  _clock.Advance(197ms);
  EXPECT_THAT(_sheet.Place, LiesAt({1112.5, 556.25}, {625, 312.5}));
  EXPECT_EQ(_sheet.Commits, 1);

  _sheet.Rules.MaxSize = {700, 700};
  _manager.ScrollZoom(_sheet.Place.Center, 1.25);
  _clock.Advance(197ms);
  EXPECT_EQ(_sheet.Place.Size, QSizeF(700, 350));
}

TEST_F(Interaction, WhoMayDraw) {
  using enum PointerKind;
  const struct {
    PointerKind Kind;
    bool Writable, PenDisabled;
    PressUse Use;
  } cases[] = {
      {Pen, true, false, PressUse::Draws},         {Pen, false, false, PressUse::Ignored},
      {Pen, true, true, PressUse::Ignored},        {VirtualPen, true, true, PressUse::Draws},
      {Mouse, true, false, PressUse::Manipulates}, {Touch, true, false, PressUse::Manipulates},
  };
  for (const auto& c : cases) {
    _sheet.Writable = c.Writable, _sheet.PenDisabled = c.PenDisabled;
    EXPECT_EQ(press(0, {}, c.Kind), c.Use) << &c - cases;
    lift(0);
  }
}

TEST_F(Interaction, PensDrawTogetherUnderARestingHandAndTheInkIsSavedOnce) {
  press(1, {900, 500}, PointerKind::Pen), press(2, {1100, 500}, PointerKind::Pen), press(3, {1000, 550});
  slide({{1, {900, 700}}, {2, {1100, 700}}, {3, {1000, 750}}});
  lift(1);
  EXPECT_EQ(state(), "PenDrawingState");
  lift(2), lift(3);
  _clock.Advance(9s);
  press(1, {900, 500}, PointerKind::Pen), lift(1);
  _clock.Advance(9s);
  EXPECT_EQ(_sheet.Saves, 0);
  _clock.Advance(1s);
  EXPECT_EQ(state(), "IdleState");
  EXPECT_EQ(_sheet.Saves, 1);
  EXPECT_EQ(_sheet.Commits, 0);
}

TEST_F(Interaction, APenTakesTheItemOverFromAHandThatHasOnlyDrifted) {
  for (const auto& [drift, use] : {std::pair(15, PressUse::Draws), std::pair(60, PressUse::Ignored)}) {
    press(0, {1000, 550});
    slide({{0, {1000.0 + drift, 550}}});
    EXPECT_EQ(state(), "ManipulatingState");
    EXPECT_EQ(press(1, {900, 500}, PointerKind::Pen), use) << drift;
    EXPECT_EQ(_sheet.Strokes.size(), use == PressUse::Draws ? 1 : 0);
    lift(1), lift(0);
    _clock.Advance(20s);
  }
  EXPECT_EQ(_sheet.Commits, 1) << "the drag alone has moved the item";
}

TEST_F(Interaction, DrawingByFingerEndsByItselfUnlessTheProjectAsksForIt) {
  _sheet.TouchInk = true;
  _manager.OnInkChanged();
  EXPECT_EQ(press(0, {}), PressUse::Draws);
  _clock.Advance(1min);
  EXPECT_EQ(_sheet.Strokes.size(), 1) << "a long stroke is not cut";
  lift(0);
  EXPECT_EQ(state(), "TouchDrawingTimeoutState");
  _clock.Advance(10s);
  EXPECT_EQ(state(), "IdleState");
  EXPECT_FALSE(_sheet.TouchInk);
  EXPECT_EQ(_sheet.Saves, 1);

  _sheet.TouchInk = true, _sheet.TouchTimeout = false;
  _manager.OnInkChanged();
  press(0, {}), lift(0);
  _clock.Advance(1min);
  EXPECT_EQ(state(), "TouchDrawingState");
}

TEST_F(Interaction, WhatIsDrawnOnBySeveralFingersIsAttachedBetweenTheirStrokes) {
  for (const bool isOfTheItem : {true, false}) {
    _sheet.TouchInk = true, _sheet.TouchTimeout = isOfTheItem;
    _manager.OnInkChanged();
    press(0, {});
    EXPECT_FALSE(_manager.Attach([] { FAIL(); }));
    lift(0);
    EXPECT_TRUE(_manager.Attach([] {}));
    EXPECT_EQ(state(), "TouchDrawingState");
  }
}

TEST_F(Interaction, WhereAllFingersDrawTheyAlsoDoOnWhatComesLaterOrWasMoved) {
  _sheet.TouchInk = true, _sheet.TouchTimeout = false;
  _manager.Animate({.Translation = {100, 0}}, AnimationStyle::Appear);
  _clock.Advance(1s);
  EXPECT_EQ(press(0, {}), PressUse::Draws);
  lift(0);
  _manager.Animate({.Translation = {100, 0}}, AnimationStyle::Glide);
  _clock.Advance(1s);
  EXPECT_EQ(press(0, {}), PressUse::Draws);
}

TEST_F(Interaction, WhereAllFingersDrawTheyAlsoDoOnASheetThatIsTypedOn) {
  _sheet.TouchInk = true, _sheet.TouchTimeout = false;
  _manager.StartTextInput(_content);
  EXPECT_EQ(press(0, {900, 500}), PressUse::Draws);
  lift(0);
  for (const double way : {15, 100}) {
    _down[0] = {.Position = {900, 500}, .Time = _clock.Elapsed(), .IsKept = true};
    _manager.OnPointerPressed(_down[0]);
    slide({{0, {900 + way, 500}}});
    EXPECT_EQ(_sheet.Strokes.contains(0), way > 20) << "a tap on the text places the caret";
    EXPECT_EQ(_manager.Claims(0), way > 20);
    lift(0);
  }
  EXPECT_THAT(_content->Told, ElementsAre("focus"));
}

TEST_F(Interaction, AnotherInkEndsTypingAndTurningOnlyWhereItIsTheItemsOwn) {
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"TextInputState", [&] { _manager.StartTextInput(_content); }},
      {"CustomInteractionState", [&] { _manager.StartCustomInteraction({_content}); }},
  };
  for (const auto& [busy, start] : ways) {
    start();
    _sheet.TouchInk = true, _sheet.TouchTimeout = false;
    _manager.OnInkChanged();
    EXPECT_EQ(state(), busy);
    _manager.StopTextInput(), _manager.StopCustomInteraction();
    EXPECT_EQ(state(), "TouchDrawingState") << "it holds from then on";

    start();
    _sheet.TouchTimeout = true;
    _manager.OnInkChanged();
    EXPECT_EQ(state(), "TouchDrawingState");
  }
}

TEST_F(Interaction, ContentGetsDragsInItsOwnFrameWhileAPinchMovesTheItem) {
  _sheet.Place.Angle = 90;
  _manager.StartCustomInteraction({_content});
  fling({1, 0});
  _clock.Advance(3s);
  EXPECT_LT(Length(_content->Dragged - QPointF(0, -100)), 1e-6);
  EXPECT_FALSE(_content->Glided);

  press(0, {1000, 450}), press(1, {1000, 550});
  slide({{0, {1000, 400}}, {1, {1000, 600}}});
  lift(0), lift(1);
  EXPECT_THAT(_sheet.Place, LiesAt({1000, 500}, {800, 400}, 90));
  _clock.Advance(10s);
  EXPECT_THAT(_content->Told, ElementsAre("from IdleTimeoutState", "to ManipulatingState", "from ManipulatingState",
                                          "to IdleTimeoutState"));
}

TEST_F(Interaction, TypingGoesOnAfterAnimationsButNotAfterADrag) {
  _manager.StartTextInput(_content);
  _manager.Animate({.Scale = {2, 2}}, AnimationStyle::Resize);
  _manager.Animate({.Scale = {0.5, 0.5}}, AnimationStyle::Resize);
  runUntil("TextInputState");
  fling({0.5, 0});
  EXPECT_THAT(_content->Told, ElementsAre("focus", "blur", "focus", "blur"));
}

TEST_F(Interaction, WhoTypesAndWhoWritesBesideThatInterruptNeitherOther) {
  _manager.StartTextInput(_content);
  press(0, {1000, 550});  // The hand that holds the pen.
  slide({{0, {1015, 550}}});
  EXPECT_EQ(press(1, {900, 500}, PointerKind::Pen), PressUse::Draws);
  EXPECT_THAT(_content->Told, ElementsAre("focus"));

  _manager.StopTextInput();
  _manager.StartTextInput(_content);
  EXPECT_EQ(_sheet.Strokes.size(), 1);
  lift(1), lift(0);
  EXPECT_EQ(_sheet.Saves, 1);
  EXPECT_THAT(_content->Told, ElementsAre("focus", "blur", "focus"));

  press(0, {900, 500}), press(1, {1100, 500});
  slide({{0, {900, 500}}, {1, {1300, 500}}});
  lift(0), lift(1);
  EXPECT_THAT(_sheet.Place, LiesAt({1100, 500}, {800, 400}));
  EXPECT_EQ(_content->Told.back(), "blur") << "whoever moves the sheet ends it";
}

TEST_F(Interaction, AChangeAskedForDuringAnotherWaitsItsTurn) {
  std::vector<std::string> seen;
  const Subscription closer = _manager.InteractionStateChanged.Subscribe([&](const Sdk::InteractionState&) {
    if (state() == "TextInputState") _manager.Close();
  });
  const Subscription watcher = _manager.InteractionStateChanged.Subscribe([&](const Sdk::InteractionState& previous) {
    seen.push_back(std::string(previous.Name) + " > " + std::string(state()));
  });
  _manager.StartTextInput(_content);
  EXPECT_THAT(seen, ElementsAre("IdleTimeoutState > TextInputState", "TextInputState > ClosingState"));
}

}  // namespace
}  // namespace Ivra::UI
