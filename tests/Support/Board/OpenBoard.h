#pragma once
#include "Support/Board/BoardInWindow.h"
#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {

/// The application as a board sees it. Closing removes the instance from its project.
struct FakeBoardServices final : UI::IBoardServices {
  UI::BoardSettings Values;
  /// Runs before an instance is closed, and may fail or take its time.
  std::function<Task<>()> BeforeClosing = CompletedTask;
  std::function<MenuAction::List()> PluginActions = [] { return MenuAction::List(); };

  UI::BoardSettings Settings() const override { return Values; }
  Task<> CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) override;
  void EnsureDefaultActions(IWorkspaceItemInstance&, MenuAction&) override {}
  MenuAction::List GetActions(const std::shared_ptr<IWorkspaceItemInstance>&) override { return PluginActions(); }
};

/// A real board that shows a real project, without the application's services.
///
///     OpenBoard board;
///     board.Project.Register<DicePlugin>();
///     board.Project.Write("red.dice/_meta.json");
///     UI::BoardItem& dice = board.Show("red.dice", {{400, 300}, {200, 200}});
///     board.Hands.Tap("Roll");
class OpenBoard : public BoardInWindow {
 public:
  explicit OpenBoard(QSize size = {1280, 800});
  virtual ~OpenBoard();

  std::shared_ptr<FakeBoardServices> Services = std::make_shared<FakeBoardServices>();
  OpenProject Project;

 private:
  std::shared_ptr<Core::UI::Project> project() override { return Project.Get(); }
  std::shared_ptr<Core::Item> find(const QString& path) override { return Project.Find(path); }
};

}  // namespace Ivra::Testing
