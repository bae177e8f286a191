#include "Ivra.SlideshowPlugin/PluginRegistar.h"

#include "Ivra.SlideshowPlugin/SlideshowPlugins.h"

namespace Ivra::SlideshowPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<SlideshowFilePlugin>();
  plugins.Register<SlideshowFolderPlugin>();
  plugins.Register<ReportPlugin>();
  plugins.Register<SlideshowUniverseSelectorPlugin>();
}

}  // namespace Ivra::SlideshowPlugin
