#include "Ivra.Office365Plugin/PluginRegistar.h"

#include "Ivra.Office365Plugin/OneDriveForBusinessPlugin.h"

namespace Ivra::Office365Plugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<OneDriveForBusinessPlugin>(); }

}  // namespace Ivra::Office365Plugin
