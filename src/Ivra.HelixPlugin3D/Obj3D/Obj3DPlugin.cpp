#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DExtension.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"

namespace Ivra::HelixPlugin3D {

void Obj3DPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Obj3D";
  kind.SetExtension<Obj3DExtension, Obj3DViewModel>("qrc:/Ivra/HelixPlugin3D/Obj3D/Obj3DView.qml");
  for (const auto type : {ResourceStoreType::Directory, ResourceStoreType::File})
    kind.AddIdentifier(type, {"obj", "3ds"});
  kind.RegisterStoreMetadata("skybox", ResourceStoreType::File, {"skybox.dds"});
}

}  // namespace Ivra::HelixPlugin3D
