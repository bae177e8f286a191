#include <gtest/gtest.h>

#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::UI {
namespace {

struct Swiping : testing::Test {
  double offset() const { return Hands.Property("contentGrid", "x").toDouble(); }

  int Runs = 0;
  std::shared_ptr<RelayCommand> Command = MakeShared<RelayCommand>(std::function<void()>([this] { ++Runs; }));
  Testing::WindowDriver Hands;
  QQuickItem* Button = Hands.ShowQml(R"(import Ivra.UI
      SwipeButton { id: button; required property RelayCommand run; property int clicks; onClicked: ++clicks
                    x: 100; y: 100; width: 200; height: 60
                    swipeRight: RevealSwipeBehavior { icon: "delete"; label: "Delete"; command: button.run } })",
                                     {{"run", QVariant::fromValue(Command.get())}});
};

TEST_F(Swiping, RunsItsCommandOnlyBeyondTheThresholdAndSpringsBack) {
  const struct {
    const char* Why;
    QList<double> Way;
    double Offset;
    int Runs, Clicks;
  } cases[] = {
      {"a tap", {4}, 0, 0, 1},
      {"half the way", {100}, 100, 0, 0},
      {"far enough", {120}, 120, 1, 0},
      {"beyond its width", {250}, 175, 1, 0},
      {"back past its start", {150, -40}, 0, 0, 0},
  };
  for (const auto& c : cases) {
    Runs = 0;
    Button->setProperty("clicks", 0);
    Hands.Press(0, {150, 130});
    for (const double x : c.Way) Hands.Slide({{0, {150 + x, 130}}});
    EXPECT_NEAR(offset(), c.Offset, 1) << c.Why;
    Hands.Lift(0);
    Testing::Settle();
    Testing::WaitUntil([&] { return offset() == 0; });
    EXPECT_EQ(Runs, c.Runs) << c.Why;
    EXPECT_EQ(Button->property("clicks"), c.Clicks) << c.Why;
  }
}

TEST_F(Swiping, ASwipeThatIsTakenAwayRunsNothing) {
  Hands.Press(0, {150, 130});
  Hands.Slide({{0, {300, 130}}});
  EXPECT_TRUE(Hands.TryFind("Delete"));
  Hands.CancelTouches();
  Testing::Settle();
  EXPECT_FALSE(Hands.TryFind("Delete"));
  EXPECT_EQ(Runs, 0);
}

}  // namespace
}  // namespace Ivra::UI
