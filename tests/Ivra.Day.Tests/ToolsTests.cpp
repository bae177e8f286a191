/*
 * Works a loan simulator, a ruler lying on a plan and a countdown on one board, then saves,
 * restarts and compares the figures. The payment and the ruler's length are read from the view
 * models before the save and serve as the expected values afterwards.
 */
#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerViewModel.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Timer/TimerViewModel.h"
#include "ShowroomProject.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

struct Tools : ShowroomProject {
  template <class ViewModel>
  ViewModel& Find() const {
    // Throws at once instead of waiting, so the tool must already be loaded. The reference belongs
    // to the running program and must not be kept across Start.
    for (const auto& instance : App->Project->AllWorkspaceInstances())
      if (const auto found = std::dynamic_pointer_cast<ViewModel>(instance->ExtensionView())) return *found;
    throw Exception("The board does not show that tool.");
  }
};

TEST_F(Tools, AnAdviserACustomerAndAnArchitectFindTheirFiguresAgain) {
  Start();
  CopyShowroom();
  App->Project.Write("Egg 2s.countdown/_meta.json", "{}");
  App->Project.Write("Ruler.scaleruler/_meta.json", "{}");
  App->Open();

  // Two people move the loan's sliders at once.
  App->ShowAt("Plan/Home loan.simupret", {{560, 320}, {1100, 600}});
  const QPointF amount = App->CentreOf("Amount"), years = App->CentreOf("Duration in years");
  App->Press(1, amount);
  App->Press(2, years);
  // Both sliders move in one step, the amount to the right and the years to the left.
  App->Slide({{1, amount + QPointF(50, 0)}, {2, years - QPointF(50, 0)}});
  App->Lift(1);
  App->Lift(2);
  const double payment = Find<LoanSimulatorViewModel>().MonthlyPayment().Value;
  EXPECT_GT(payment, 3'000);

  // The ruler is dropped on the plan, which is then zoomed.
  UI::BoardItem& plan = App->ShowAt("Plan/Floor plan.png", {{1500, 760}, {700, 495}});
  UI::BoardItem& ruler = App->ShowAt("Ruler.scaleruler", {{500, 800}, {420, 60}});
  App->Drag({500, 785}, {1500, 700});
  WaitUntil([&] { return ruler.Host() == &plan && !ruler.IsManipulatedOrAnimated(); });
  const double length = Find<ScaleRulerViewModel>().RulerSize();
  // The ruler is 420 wide and the plan 495 high, which gives about 1781.8.
  EXPECT_NEAR(length, 21 * 420.0 / 495 * 100, 1);
  App->Press(1, {1200, 640});
  App->Press(2, {1700, 640});
  // The fingers go from 500 apart to 610, a factor of 1.22, which would take the plan's width from
  // 700 to about 854.
  App->Slide({{2, {1810, 640}}});
  App->Pause(1s);
  App->Lift(1);
  App->Lift(2);
  WaitUntil([&] { return plan.width() > 800 && !plan.IsManipulatedOrAnimated(); });
  // The ruler is zoomed along with the plan it lies on, so its reading must not change.
  EXPECT_NEAR(Find<ScaleRulerViewModel>().RulerSize(), length, 0.01);

  App->ShowAt("Egg 2s.countdown", {{500, 755}, {426, 240}});
  Tap("Start");
  WaitUntil([&] { return Find<TimerViewModel>().State() == TimerViewModel::TimerState::Ticked; });
  App->SavePicture("tools");
  Tap("Silence");

  const ProjectInfo saved = App->Project.Save();
  Start();
  App->Open(saved);
  // Find does not wait, so the countdown's button is taken as the sign that the board is filled
  // again.
  WaitUntil([&] { return App->TryFind("Start") != nullptr; });
  EXPECT_EQ(Find<LoanSimulatorViewModel>().MonthlyPayment().Value, payment);
  EXPECT_NEAR(Find<ScaleRulerViewModel>().RulerSize(), length, 0.01);
  App->SavePicture("tools-again");
}

}  // namespace
}  // namespace Ivra::Testing
