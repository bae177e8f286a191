#include "Ivra.ActivitiesPlugin/PluginRegistar.h"

#include "Ivra.ActivitiesPlugin/ActivitiesPlugin.h"

namespace Ivra::ActivitiesPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<ActivitiesPlugin>(); }

}  // namespace Ivra::ActivitiesPlugin
