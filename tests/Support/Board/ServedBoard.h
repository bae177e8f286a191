#pragma once
#include "Ivra.UI/Pages/Project/Actions/BoardServices.h"
#include "Support/Board/BoardInWindow.h"
#include "Support/CleanUp.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Testing {

/// An `OpenBoard` on the application's real services: for items that open others, for menus, and for saving.
class ServedBoard final : public BoardInWindow {
 public:
  explicit ServedBoard(QSize size = {1280, 800}) : BoardInWindow(size) {
    Ioc::Instance().Register<UI::IBoardServices, UI::BoardServices>();
  }
  ~ServedBoard() {
    CleanUp([this] {
      Project.Close();
      Settle();
    });
  }

  ServedProject Project;

 private:
  std::shared_ptr<Core::UI::Project> project() override { return Project.Get(); }
  std::shared_ptr<Core::Item> find(const QString& path) override { return Project.Find(path); }
};

}  // namespace Ivra::Testing
