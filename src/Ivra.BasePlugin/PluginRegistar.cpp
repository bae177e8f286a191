#include "Ivra.BasePlugin/PluginRegistar.h"

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Res::AddAssembly("Ivra.BasePlugin");

  plugins.Register<ImagePlugin>();
}

}  // namespace Ivra::BasePlugin
