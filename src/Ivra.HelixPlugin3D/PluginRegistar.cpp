#include "Ivra.HelixPlugin3D/PluginRegistar.h"

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"

namespace Ivra::HelixPlugin3D {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<Obj3DPlugin>();
  plugins.Register<Obj3DProjectServicePlugin>();
  plugins.Register<PanoramaPlugin>();
}

}  // namespace Ivra::HelixPlugin3D
