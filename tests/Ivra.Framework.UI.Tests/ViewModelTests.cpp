/*
 * Runs the commands and operations of a small view model against a fake UI and a recorded log.
 * Dice keeps a roll going for as long as Rolling is open, so a test decides when the command ends
 * and whether it fails, and looks at the state before and after.
 */
#include "Ivra.Framework/UI/ViewModels/EditorCoreViewModelBase.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

class Dice : public Framework::UI::EditorCoreViewModelBase {
 public:
  RelayCommand* RollCommand() {
    const auto details = [this] { return UIActionDetails{.Properties = {{"rolls", QString::number(Rolls)}}}; };
    return GetCheckCommand("Dice.Roll", [this] { return ++Rolls, Rolling.GetTask(); }, {.Details = details});
  }
  RelayCommand* PickCommand() {
    return GetCheckCommand<int>({}, [this](int face) { Face = face; },
                                {.CanExecute = [](int face) { return face < 7; }});
  }
  void OnOperationInProgressChanged() override { Operations.push_back(OperationInProgress()); }

  TaskSource<> Rolling;
  int Rolls = 0;
  int Face = -1;
  std::vector<bool> Operations;
};

struct ViewModel : testing::Test {
  LogRecorder Log;
  std::shared_ptr<FakeUI> UI = FakeUI::Install();
  std::shared_ptr<Dice> Model = MakeShared<Dice>();
};

TEST_F(ViewModel, ACommandRunsOnceAtATimeAndRestsWhileItsFailureIsShown) {
  UI->KeepsQuestionsOpen = true;
  Model->RollCommand()->Execute();
  Model->RollCommand()->Execute();
  EXPECT_EQ(Model->Rolls, 1);

  Model->Rolling.SetException(std::make_exception_ptr(Exception("It fell off the table.")));
  Settle();
  EXPECT_EQ(UI->Messages(), QStringList{"It fell off the table."});
  EXPECT_FALSE(Model->RollCommand()->Enabled());
  UI->AnswerOldest();
  Settle();
  EXPECT_TRUE(Model->RollCommand()->Enabled());
}

TEST_F(ViewModel, ACommandLogsWhatIsTrueWhenItRuns) {
  RelayCommand* roll = Model->RollCommand();
  // Set after the command was fetched: the details must be read when it runs, and before ++Rolls
  // makes it 6.
  Model->Rolls = 5;
  roll->Execute();
  EXPECT_TRUE(Log.Contains("UI.Dice.Roll [ROLLS]5"));
  Model->Rolling.SetResult();
}

TEST_F(ViewModel, ACommandKeepsItsViewModelUntilItEnds) {
  // Rolling is out of reach once Model is given away; this copy still ends the same task.
  const TaskSource<> rolling = Model->Rolling;
  Model->RollCommand()->Execute();
  // Empties Model, so that only the running command can still hold the view model.
  const std::weak_ptr weak = std::exchange(Model, {});
  EXPECT_FALSE(weak.expired());
  rolling.SetResult();
  Settle();
  EXPECT_TRUE(weak.expired());
}

TEST_F(ViewModel, ANamelessCommandTakesItsParameterAndLogsNothing) {
  EXPECT_FALSE(Model->PickCommand()->CanExecute(7));
  Model->PickCommand()->Execute(4);
  EXPECT_EQ(Model->Face, 4);
  // Without a parameter the command gets an int of 0, not the -1 that Face starts with.
  Model->PickCommand()->Execute();
  EXPECT_EQ(Model->Face, 0);
  EXPECT_EQ(Log.Lines(), QStringList());
}

TEST_F(ViewModel, AModelOperationIsInProgressUntilTheLastOneEnds) {
  const Task<> slow = Model->ModelOperationAsync([&] { return Model->Rolling.GetTask(); });
  EXPECT_THROW(WaitFor(Model->ModelOperationAsync([]() -> Task<> { throw Exception("No."); })), Exception);
  EXPECT_TRUE(Model->OperationInProgress());
  Model->Rolling.SetResult();
  WaitFor(slow);
  // Two operations overlapped, yet the flag went up once and down once: the failed one must not
  // clear it while the slow one runs.
  EXPECT_THAT(Model->Operations, testing::ElementsAre(true, false));
}

}  // namespace
}  // namespace Ivra::Testing
