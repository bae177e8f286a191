#pragma once
#include <memory>

namespace Ivra::Core {
class MenuAction;
}

namespace Ivra::Sdk {

class IWorkspaceItemInstance;

/// The board item in whose menu an action stands.
class IActionHost {
 public:
  virtual ~IActionHost() = default;

  virtual std::shared_ptr<IWorkspaceItemInstance> Instance() const = 0;
  /// Shows the children of the action `menu` as a sub-menu.
  virtual void OpenMenu(const std::shared_ptr<Core::MenuAction>& menu) = 0;
  /// Leaves a sub-menu, or closes the menu at its root.
  virtual void GoBackOrCloseMenu() = 0;
  virtual void CloseMenu() = 0;
};

}  // namespace Ivra::Sdk
