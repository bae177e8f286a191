#pragma once
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Sdk/Plugins/IItemActionPlugin.h"

namespace Ivra::Core::UI {

/// The entries that plug-ins add to the menu of any item.
class ItemActionsService {
 public:
  void RegisterItemActionPlugin(std::shared_ptr<Sdk::IItemActionPlugin> plugin) {
    if (!Contains(_plugins, plugin)) _plugins.push_back(std::move(plugin));
  }

  /// Asks every plug-in anew, in the order of their coming.
  Sdk::IItemActionPlugin::Actions GetActions(const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance) const {
    Sdk::IItemActionPlugin::Actions actions;
    for (const auto& plugin : _plugins) std::ranges::move(plugin->CreateActions(instance), std::back_inserter(actions));
    return actions;
  }

 private:
  std::vector<std::shared_ptr<Sdk::IItemActionPlugin>> _plugins;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ItemActionsService;
}
