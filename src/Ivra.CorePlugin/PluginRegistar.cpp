#include "Ivra.CorePlugin/PluginRegistar.h"

#include "Ivra.CorePlugin/FolderItem/FolderItemPlugins.h"

namespace Ivra::CorePlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<FolderItemPlugin>();
  plugins.Register<HiddenFolderItemPlugin>();
  plugins.Register<IgnoreFolderItemPlugin>();
}

}  // namespace Ivra::CorePlugin
