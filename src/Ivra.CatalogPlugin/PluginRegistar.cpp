#include "Ivra.CatalogPlugin/PluginRegistar.h"

#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::CatalogPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<TileService>();
  plugins.Register<CatalogFiltersPlugin>();
}

}  // namespace Ivra::CatalogPlugin
