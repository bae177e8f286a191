/*
 * Gives the board its fake services before Get can create it, and closes the project while the
 * window still exists.
 */
#include "Support/Board/OpenBoard.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Support/CleanUp.h"

namespace Ivra::Testing {

Task<> FakeBoardServices::CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) {
  // If this throws, the instance stays in its project.
  co_await BeforeClosing();
  if (const auto project = instance->Project()) Core::UI::Project::From(project)->RemoveFromWorkspace(instance);
}

OpenBoard::OpenBoard(QSize size) : BoardInWindow(size) {
  Ioc::Instance().RegisterInstance<UI::IBoardServices>(Services);
}

OpenBoard::~OpenBoard() {
  CleanUp([this] {
    Project.Close();
    Settle();
  });
}

}  // namespace Ivra::Testing
