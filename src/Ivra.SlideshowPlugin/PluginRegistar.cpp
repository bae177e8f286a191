#include "Ivra.SlideshowPlugin/PluginRegistar.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"
#include "Ivra.SlideshowPlugin/SlideshowPlugins.h"

namespace Ivra::SlideshowPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<SlideshowService>();
  plugins.Register<SlideshowFilePlugin>();
  plugins.Register<SlideshowFolderPlugin>();
  plugins.Register<ReportPlugin>();
  plugins.Register<SlideshowUniverseSelectorPlugin>();
}

}  // namespace Ivra::SlideshowPlugin
