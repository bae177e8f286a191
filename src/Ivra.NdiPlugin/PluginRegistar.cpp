#include "Ivra.NdiPlugin/PluginRegistar.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.NdiPlugin/Finder/NDIFinderPlugin.h"
#include "Ivra.NdiPlugin/Import/NDIImportSourceCollectionPlugin.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"

namespace Ivra::NdiPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<NdiRuntime>([] { return std::make_shared<NdiRuntime>(CreateKitLibrary()); });

  plugins.Register<NDIFinderPlugin>();
  plugins.Register<NDIViewerPlugin>();
  plugins.Register<NDIImportSourceCollectionPlugin>();
}

}  // namespace Ivra::NdiPlugin
