#include "Ivra.SharePointPlugin/PluginRegistar.h"

#include "Ivra.SharePointPlugin/SharePointPlugin.h"

namespace Ivra::SharePointPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<SharePointPlugin>(); }

}  // namespace Ivra::SharePointPlugin
