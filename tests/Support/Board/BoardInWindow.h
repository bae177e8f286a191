#pragma once
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Support/ManualClock.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {

/// A real board that fills a window, under a clock that the test advances. `OpenBoard` and `ServedBoard` give it
/// a project.
class BoardInWindow {
 public:
  ManualClock Clock;
  WindowDriver Hands;

  /// Opens the project and shows it, if need be.
  UI::Board& Get();
  UI::Board* operator->() { return &Get(); }
  /// Replaces the board by a new one on the current project.
  void ShowAnew();

  /// A new instance, prepared and at rest, as if the project had been saved with it at that place, on top.
  UI::BoardItem& Show(const std::shared_ptr<Core::Item>& item, const UI::Placement& place, JsonObject data = {});
  /// The same for an item of the universe.
  UI::BoardItem& Show(const QString& path, const UI::Placement& place, JsonObject data = {}) {
    return Show(find(path), place, std::move(data));
  }
  /// Throws where the board does not show it.
  UI::BoardItem& ItemOf(const IWorkspaceItemInstance& instance);

  /// Lets glides, bounces and animations end, and dropped items stick. Items are still active afterwards.
  void Rest() { Clock.Advance(4s); }

 protected:
  explicit BoardInWindow(QSize size) : Hands(size) {}
  ~BoardInWindow() = default;

 private:
  virtual std::shared_ptr<Core::UI::Project> project() = 0;
  virtual std::shared_ptr<Core::Item> find(const QString& path) = 0;

  UI::Board* _board = nullptr;
  int _shown = 0;
};

}  // namespace Ivra::Testing
