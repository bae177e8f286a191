#pragma once
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/ItemCapabilities.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.UI/Controls/Board/Interaction/ManipulationSettings.h"

namespace Ivra::UI {

struct BoardSettings {
  // The board follows changes of these at once.
  bool EnableItemRotation = true;
  bool EnableTape = true;
  /// The side on which all items show their menus; without one, each item chooses.
  std::optional<Core::ItemMenuPosition> PresenterPosition;

  // An item reads these when it is shown.
  bool DisablePen = false;
  ManipulationSettings Manipulation;
};

/// All that the board and its items need of the application. They find it in the container.
class IBoardServices {
 public:
  virtual ~IBoardServices() = default;

  virtual BoardSettings Settings() const = 0;
  /// Any of them may have changed.
  Event<> SettingsChanged;

  /// Takes it off the board, and into the history where it belongs there.
  virtual Task<> CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) = 0;
  /// Adds what the application offers for every item: to the instance's actions, or to the children of `more`.
  virtual void EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& more) = 0;
  /// What plug-ins add to the menu of that instance.
  virtual MenuAction::List GetActions(const std::shared_ptr<IWorkspaceItemInstance>& instance) = 0;
};

}  // namespace Ivra::UI
