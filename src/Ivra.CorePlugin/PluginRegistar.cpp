#include "Ivra.CorePlugin/PluginRegistar.h"

#include "Ivra.CorePlugin/FolderItem/FolderItemPlugins.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CorePlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Res::AddAssembly("Ivra.CorePlugin");

  plugins.Register<FolderItemPlugin>();
  plugins.Register<HiddenFolderItemPlugin>();
  plugins.Register<IgnoreFolderItemPlugin>();
}

}  // namespace Ivra::CorePlugin
