#pragma once
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Support/ManualClock.h"
#include "Support/Project/OpenProject.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {

/// The application as a board sees it. Closing removes the instance from its project.
struct FakeBoardServices final : UI::IBoardServices {
  UI::BoardSettings Values;
  /// Runs before an instance is closed, and may fail or take its time.
  std::function<Task<>()> BeforeClosing = CompletedTask;
  std::function<MenuAction::List()> PluginActions = [] { return MenuAction::List(); };

  UI::BoardSettings Settings() const override { return Values; }
  Task<> CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) override;
  MenuAction::List GetActions(const std::shared_ptr<IWorkspaceItemInstance>&) override { return PluginActions(); }
};

/// A real board that fills a window and shows a real project, under a clock that the test advances.
///
///     OpenBoard board;
///     board.Project.Register<DicePlugin>();
///     board.Project.Write("red.dice/_meta.json");
///     UI::BoardItem& dice = board.Show("red.dice", {{400, 300}, {200, 200}});
///     board.Hands.Tap("Roll");
class OpenBoard {
 public:
  explicit OpenBoard(QSize size = {1280, 800});
  ~OpenBoard();

  ManualClock Clock;
  std::shared_ptr<FakeBoardServices> Services = std::make_shared<FakeBoardServices>();
  OpenProject Project;
  WindowDriver Hands;

  /// Opens the project and shows it, if need be.
  UI::Board& Get();
  UI::Board* operator->() { return &Get(); }
  /// Replaces the board by a new one on the same project.
  void ShowAnew();

  /// A new instance, prepared and at rest, as if the project had been saved with it at that place, on top.
  UI::BoardItem& Show(const std::shared_ptr<Core::Item>& item, const UI::Placement& place, JsonObject data = {});
  /// The same for an item of the universe.
  UI::BoardItem& Show(const QString& path, const UI::Placement& place, JsonObject data = {}) {
    return Show(Project.Find(path), place, std::move(data));
  }
  /// Throws where the board does not show it.
  UI::BoardItem& ItemOf(const IWorkspaceItemInstance& instance);

  /// Lets glides, bounces and animations end, and dropped items stick. Items are still active afterwards.
  void Rest() { Clock.Advance(4s); }

 private:
  UI::Board* _board = nullptr;
  int _shown = 0;
};

}  // namespace Ivra::Testing
