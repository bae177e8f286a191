#include "Ivra.HelixPlugin3D/PluginRegistar.h"

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"

namespace Ivra::HelixPlugin3D {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  plugins.Register<Obj3DPlugin>();
  plugins.Register<Obj3DProjectServicePlugin>();
}

}  // namespace Ivra::HelixPlugin3D
