#pragma once
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"
#include "Support/App/RunningApp.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Testing {

/// The whole application with a project on its page, in real time.
///
///     PresentedProject app;
///     app.Project.Register<DicePlugin>();
///     app.Project.Write("red.dice/_meta.json");
///     app.Open();
///     app.Tap("red");                      // its tile; or `app.Show("red.dice")`
class PresentedProject : public RunningApp {
 public:
  using RunningApp::Page, RunningApp::RunningApp;

  ServedProject Project;

  /// Each closes what is open, passes the loading page, and ends when the board has all its items: a new project of
  /// the universe, a stored one, or whichever has been made current.
  UI::ProjectPageViewModel& Open();
  UI::ProjectPageViewModel& Open(const ProjectInfo& stored);
  UI::ProjectPageViewModel& OpenCurrent();

  /// Waits until the current project's page is shown.
  UI::ProjectPageViewModel& Page() const;
  UI::Board& Board() const;

  /// A new instance of an item of the universe, once the board has it.
  UI::BoardItem& Show(const QString& path, JsonObject data = {}) {
    return ItemOf(*Project.Show(path, std::move(data)));
  }
  /// The same, as if the project had been saved with it at that place.
  UI::BoardItem& ShowAt(const QString& path, const UI::Placement& place);
  /// Waits for it.
  UI::BoardItem& ItemOf(const IWorkspaceItemInstance& instance) const;
};

}  // namespace Ivra::Testing
