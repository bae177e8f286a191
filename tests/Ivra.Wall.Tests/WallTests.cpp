#include <gtest/gtest.h>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Support/Waiting.h"
#include "Wall.h"

namespace Ivra::Testing {
namespace {

/// Two plain pictures on the program's board, each found by its colour.
class PeopleAtAWall : public testing::Test {
 protected:
  PeopleAtAWall() {
    ApplicationDataContainer().SetValue("app.firstRun", false);
    QStringList files;
    for (const QColor& color : {Blue, Red}) {
      QImage picture(800, 600, QImage::Format_RGB32);
      picture.fill(color);
      files << (Files / (color.name().mid(1) + ".png")).ToString();
      picture.save(files.back());
    }
    Program = Display.Start(Kova, files);
  }
  void SetUp() override {
    WaitUntil([this] { return IsStill(Blue) && IsStill(Red); });
  }
  void TearDown() override {
    if (HasFailure())
      Display.Screen().save(qEnvironmentVariable("IVRA_PICTURES", QDir::tempPath()) + "/wall-" +
                            testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
    Program->kill();
    Program->waitForFinished();
  }

  /// Seen, and where it was a moment ago.
  bool IsStill(QColor color) const {
    const QRect before = Display.Find(color);
    WaitFor(Delay(100ms));
    return !before.isEmpty() && Display.Find(color) == before;
  }
  void AwaitStill(QColor color) const {
    WaitUntil([&] { return IsStill(color); });
  }
  /// By shares of the item's width and height.
  QPointF In(QColor color, double x, double y) const {
    const QRectF item(Display.Find(color));
    return item.topLeft() + QPointF(item.width() * x, item.height() * y);
  }
  bool IsInked(QPointF point, QColor paper) const {
    const QImage spot = Display.Screen().copy(QRect(point.toPoint() - QPoint(6, 6), QSize(12, 12)));
    for (int i = 0; i < 144; ++i)
      if (spot.pixelColor(i % 12, i / 12) != paper) return true;
    return false;
  }

  const QColor Blue{0x12, 0x64, 0xC6}, Red{0xC6, 0x4A, 0x12};
  const QString Kova = QCoreApplication::applicationDirPath() + "/../../kova";
  TempFolder Files;
  Wall Display;
  std::unique_ptr<QProcess> Program;
};

TEST_F(PeopleAtAWall, OneDragsWhileAnotherWritesOrHoldsTheMouseButton) {
  const QPointF step(-60, 40);
  for (const bool isPen : {true, false}) {
    const QPointF hand = In(Red, 0.6, 0.6), finger = In(Blue, 0.2, 0.5);
    isPen ? Display.PenTo(1, hand) : Display.MousePress(hand);
    const QPoint before = Display.Find(Blue).topLeft();
    Display.Press(0, finger);
    Display.Move(0, finger + step);
    Display.Lift(0);
    AwaitStill(Blue);
    EXPECT_NEAR(Display.Find(Blue).x(), before.x() + step.x(), 3) << (isPen ? "beside a pen" : "beside the mouse");
    EXPECT_NEAR(Display.Find(Blue).y(), before.y() + step.y(), 3);
    isPen ? Display.LiftPen(1) : Display.MouseRelease();
  }
}

TEST_F(PeopleAtAWall, TwoPensDrawTwoLinesAndTheNextStrokeCounts) {
  const auto place = [this](double x, int pen) { return In(Red, x, 0.2 + 0.25 * pen); };
  const QPointF starts[] = {place(0.2, 1), place(0.2, 2)}, way = place(0.7, 1) - starts[0];
  const QPointF next = place(0.3, 0);
  for (int step = 0; step <= 10; ++step)
    for (const int pen : {1, 2}) Display.PenTo(pen, starts[pen - 1] + way * step / 10);
  Display.LiftPen(1);
  Display.LiftPen(2);
  Display.PenTo(1, next);
  Display.PenTo(1, next + way / 2);
  Display.LiftPen(1);

  WaitUntil([&] { return IsInked(next + way / 4, Red); });
  for (const double x : {0.1, 0.5, 0.9}) {
    EXPECT_TRUE(IsInked(starts[0] + way * x, Red)) << x;
    EXPECT_TRUE(IsInked(starts[1] + way * x, Red)) << x;
    EXPECT_FALSE(IsInked((starts[0] + starts[1]) / 2 + way * x, Red)) << "a zig-zag between both";
  }
}

TEST_F(PeopleAtAWall, ADeviceThatAppearsDuringADragLeavesNoGhostFinger) {
  const QPointF finger = In(Blue, 0.2, 0.5), step(-50, 30);
  Display.Press(0, finger);
  Display.Move(0, finger + step);
  AwaitStill(Blue);
  const QRect before = Display.Find(Blue);
  ASSERT_TRUE(Display.Start("xinput", {"create-master", "another"})->waitForFinished());
  Display.Move(0, finger + 2 * step);
  Display.Lift(0);
  AwaitStill(Blue);
  EXPECT_NEAR(Display.Find(Blue).width(), before.width(), 2);
  EXPECT_NEAR(Display.Find(Blue).x(), before.x() + step.x(), 5) << "the same finger drags on";

  const QPointF other = In(Blue, 0.8, 0.8);
  const QRect rested = Display.Find(Blue);
  Display.Press(1, other);
  Display.Move(1, other - step);
  Display.Lift(1);
  AwaitStill(Blue);
  EXPECT_NEAR(Display.Find(Blue).width(), rested.width(), 2) << "it pinched with a finger that is gone";
  EXPECT_NEAR(Display.Find(Blue).x(), rested.x() - step.x(), 3);
}

TEST_F(PeopleAtAWall, OneDragsOnWhileAnotherHasAMenuOpen) {
  const QPointF sideBar(40, 1016), import(100, 157), panel(300, 165);
  const QRect before = Display.Find(Blue);
  const QPointF finger = In(Blue, 0.4, 0.5), step(60, 40);
  Display.Tap(sideBar);
  WaitFor(Delay(1s));
  Display.Press(1, finger);
  Display.Move(1, finger + step);
  const QRgb board = Display.Screen().pixel(panel.toPoint());
  Display.Tap(import);
  WaitUntil([&] { return Display.Screen().pixel(panel.toPoint()) != board; });
  Display.Move(1, finger + 2 * step);
  Display.Lift(1);
  AwaitStill(Blue);
  EXPECT_NEAR(Display.Find(Blue).x(), before.x() + 2 * step.x(), 5);
  EXPECT_NE(Display.Screen().pixel(panel.toPoint()), board) << "the menu stays open";

  const QPointF next = In(Blue, 0.6, 0.5);
  Display.Press(1, next);
  Display.Move(1, next - step);
  Display.Lift(1);
  AwaitStill(Blue);
  EXPECT_NEAR(Display.Find(Blue).width(), before.width(), 2) << "it pinched with a finger that is gone";
  EXPECT_NEAR(Display.Find(Blue).x(), before.x() + step.x(), 5);
}

TEST_F(PeopleAtAWall, APenWritesThoughItsHandWasThereFirst) {
  const QPointF hand = In(Red, 0.7, 0.7), tip = In(Red, 0.3, 0.4);
  Display.Press(0, hand);
  Display.Move(0, hand + QPointF(6, 4));
  Display.PenTo(1, tip);
  Display.PenTo(1, tip + QPointF(120, 0));
  Display.LiftPen(1);
  Display.Lift(0);
  WaitUntil([&] { return IsInked(tip + QPointF(60, 0), Red); });
}

TEST_F(PeopleAtAWall, OnlyWhoeverTakesTheMouseSeesItsArrow) {
  const QPointF place = In(Red, 0.3, 0.4), other = In(Blue, 0.3, 0.4);
  const struct {
    const char* Why;
    std::function<void()> Happens;
    bool HasArrow;
  } steps[] = {
      {"nobody has touched it", [] {}, true},
      {"a tap", [&] { Display.Tap(place); }, false},
      {"the mouse",
       [&] {
         Display.MousePress(place);
         Display.MouseRelease();
       },
       true},
      {"a pen",
       [&] {
         Display.PenTo(1, place);
         Display.LiftPen(1);
       },
       false},
      {"a finger rests", [&] { Display.Press(0, place); }, false},
      {"the mouse beside it", [&] { Display.MousePress(other); }, true},
      {"a second finger, to which the server takes no arrow",
       [&] {
         Display.Press(1, place);
         Display.Lift(1);
       },
       true},
      {"the first one leaves, and the arrow jumps there", [&] { Display.Lift(0); }, false},
  };
  for (const auto& step : steps) {
    SCOPED_TRACE(step.Why);
    step.Happens();
    WaitUntil([&] { return Display.HasArrow() == step.HasArrow; });
  }
}

TEST_F(PeopleAtAWall, ARestoredWindowIsWithinTheScreen) {
  Display.MousePress({1896, 8});  // The middle button of its title.
  Display.MouseRelease();
  const QPoint corners[] = {{1, 1}, {1918, 1}, {1, 1078}, {1918, 1078}};
  WaitUntil([&] {
    const QImage screen = Display.Screen();
    return std::ranges::all_of(corners, [&](QPoint corner) { return screen.pixelColor(corner) == Qt::black; });
  });
}

TEST_F(PeopleAtAWall, ASecondStartLetsNoDesktopWaitForItsWindow) {
  qputenv("DESKTOP_STARTUP_ID", "double-click_TIME1");
  const auto second = Display.Start(Kova);
  qunsetenv("DESKTOP_STARTUP_ID");
  EXPECT_EQ(Display.NextStartMessage(), "remove: ID=double-click_TIME1");
}

}  // namespace
}  // namespace Ivra::Testing
