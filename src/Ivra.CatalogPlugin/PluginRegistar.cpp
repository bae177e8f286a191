#include "Ivra.CatalogPlugin/PluginRegistar.h"

#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"

namespace Ivra::CatalogPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<CatalogFiltersPlugin>(); }

}  // namespace Ivra::CatalogPlugin
