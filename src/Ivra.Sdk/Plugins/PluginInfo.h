#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"
#include "Ivra.Sdk/Plugins/ViewInfo.h"

namespace Ivra::Sdk {

/// What a plug-in keeps on disk only to be quicker. The user may have it cleared.
class IPluginCache {
 public:
  virtual ~IPluginCache() = default;
  virtual Task<> ClearCacheAsync(ItemProgressInfo progress) = 0;
};

/// What the host knows of a plug-in of any sort. The plug-in fills it in, in its `Initialize`.
struct PluginInfo {
  /// The plug-in class's constant `Id`. It stands in users' projects, and never changes.
  QString Id;
  /// What the settings page calls the plug-in: the last part of its id, unless it says otherwise.
  QString Name;
  std::shared_ptr<IPluginCache> Cache;
  ViewInfo SettingsPanel;
};

/// The record of a sort of plug-in that has nothing more to declare.
template <class Sort>
struct PluginInfoOf : PluginInfo {
  std::shared_ptr<Sort> Plugin;
};

/// Creates a plug-in and lets it fill in its record, a `Plugin::Info`. Throws what the plug-in throws.
template <class Plugin>
std::shared_ptr<const typename Plugin::Info> DescribePlugin() {
  const auto plugin = MakeShared<Plugin>();
  const auto info = std::make_shared<typename Plugin::Info>();
  info->Id = Plugin::Id;
  info->Name = info->Id.section(u'.', -1);
  info->Plugin = plugin;
  plugin->Initialize(*info);
  return info;
}

}  // namespace Ivra::Sdk
