#include <gmock/gmock.h>

#include <set>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using testing::ElementsAre;
using UI::Editor::UndoRedoHistory;

TEST(UndoRedoHistory, KeepsTheLatestAndTellsTheOthersThatTheyAreGone) {
  struct Action final : UI::Editor::IUndoRedoHistoryAction {
    Action(int number, std::vector<int>& removed) : Number(number), Removed(removed) {}
    Task<> UndoAsync() override { return CompletedTask(); }
    void OnRemovedFromHistory() override { Removed.push_back(Number); }
    int Number;
    std::vector<int>& Removed;
  };
  std::vector<int> removed;
  const auto history = MakeShared<UndoRedoHistory>();
  int changes = 0;
  const auto listening =
      history->PropertyChanged.Subscribe([&](std::string_view name) { changes += name == "CanUndo"; });
  const auto push = [&](int number) { history->PushUndoRedoAction(std::make_shared<Action>(number, removed)); };
  const auto undo = [&] { WaitFor(history->UndoAsync()); };

  undo();
  EXPECT_EQ(changes, 0);
  for (int number = 1; number <= 21; ++number) push(number);
  EXPECT_THAT(removed, ElementsAre(1));
  undo();
  undo();
  EXPECT_TRUE(history->CanUndo() && history->CanRedo());
  push(22);
  EXPECT_THAT(removed, ElementsAre(1, 20, 21));
  EXPECT_FALSE(history->CanRedo());
  for (int i = 0; i < 19; ++i) undo();
  EXPECT_FALSE(history->CanUndo());
  push(23);
  EXPECT_EQ(removed.size(), 22u);
  history->Clear();
  EXPECT_EQ(removed.back(), 23);
  EXPECT_FALSE(history->CanUndo() || history->CanRedo());
}

TEST(UndoRedoHistory, PassesOverWhatDoesNotFitAnyMoreAndKeepsIt) {
  struct Action final : UI::Editor::IUndoRedoHistoryAction {
    Action(int number, const std::set<int>& stuck, std::vector<int>& undone)
        : Number(number), Stuck(stuck), Undone(undone) {}
    Task<> UndoAsync() override {
      if (Stuck.contains(Number)) throw InvalidOperationException("Taken.");
      Undone.push_back(Number);
      co_return;
    }
    void OnRemovedFromHistory() override { ADD_FAILURE() << "It could not be undone later."; }
    int Number;
    const std::set<int>& Stuck;
    std::vector<int>& Undone;
  };
  std::set<int> stuck{2, 4};
  std::vector<int> undone;
  const auto history = MakeShared<UndoRedoHistory>();
  for (int number = 1; number <= 4; ++number)
    history->PushUndoRedoAction(std::make_shared<Action>(number, stuck, undone));
  const auto undo = [&] { return !WaitFor(FailureOf(history->UndoAsync())); };

  EXPECT_FALSE(undo());
  EXPECT_TRUE(undo());
  EXPECT_FALSE(undo());
  EXPECT_TRUE(undo());
  EXPECT_THAT(undone, ElementsAre(3, 1));
  stuck.clear();
  EXPECT_TRUE(undo() && undo());
  EXPECT_THAT(undone, ElementsAre(3, 1, 4, 2));
  EXPECT_FALSE(history->CanUndo());
}

}  // namespace
}  // namespace Ivra::Testing
