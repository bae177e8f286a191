#include "Ivra.MapiPlugin/PluginRegistar.h"

#include "Ivra.MapiPlugin/MapiExportTarget.h"
#include "Ivra.MapiPlugin/MapiExternalService.h"

namespace Ivra::MapiPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<MapiExternalService>();
  plugins.Register<MapiExportTarget>();
  plugins.Register<MapiExternalServicePlugin>();
}

}  // namespace Ivra::MapiPlugin
