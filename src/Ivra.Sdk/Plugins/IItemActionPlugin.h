#pragma once
#include <vector>

#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Core {
class MenuAction;
}

namespace Ivra::Sdk {

class IWorkspaceItemInstance;

/// Adds entries to the menus of items that are not its own.
class IItemActionPlugin {
 public:
  using Info = PluginInfoOf<IItemActionPlugin>;
  using Actions = std::vector<std::shared_ptr<Core::MenuAction>>;

  virtual ~IItemActionPlugin() = default;
  virtual void Initialize(Info&) {}
  /// New actions for the menu of this instance, at every call. None for an instance that the plug-in does not serve.
  virtual Actions CreateActions(const std::shared_ptr<IWorkspaceItemInstance>& instance) = 0;
};

}  // namespace Ivra::Sdk
