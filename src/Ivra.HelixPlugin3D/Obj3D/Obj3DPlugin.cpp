#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DExtension.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"

namespace Ivra::HelixPlugin3D {

void Obj3DPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Obj3D";
  kind.Icon =
      "M 92.94 42.38 63.99 25.71 35.11 42.4 l -2.04 1.17 0 40.86 28.93 16.7 2.01 1.16 2 -1.15 28.94 -16.71 0 -40.89 "
      "-2.01 -1.16 z m -30.93 54.14 -0.01 0 -24.93 -14.4 0 -33.97 24.94 14.4 0 33.97 z M 64 59.08 63.99 59.08 39.06 "
      "44.73 39.1 44.7 63.99 30.33 88.92 44.68 64 59.08 Z M 90.95 82.12 66.01 96.51 66 96.52 l 0.01 -33.97 24.94 "
      "-14.4 0 33.97 z M 39.1 44.7 39.06 44.73 63.99 59.08 39.1 44.7 Z M 66 96.52 66.01 96.51 66.01 62.55 66 96.52 "
      "Z "
      "m -4 0 0.01 0 0 -33.96 L 62 96.52 Z m -24.93 -48.37 0 0.06 24.94 14.35 0 -0.01 -24.94 -14.4 z";
  kind.Preview = "qrc:/Ivra/HelixPlugin3D/Assets/DefaultObjPreview.svg";
  kind.SetExtension<Obj3DExtension, Obj3DViewModel>("qrc:/Ivra/HelixPlugin3D/Obj3D/Obj3DView.qml");
  for (const auto type : {ResourceStoreType::Directory, ResourceStoreType::File})
    kind.AddIdentifier(type, {"obj", "3ds"});
  kind.RegisterStoreMetadata("skybox", ResourceStoreType::File, {"skybox.dds"});
}

}  // namespace Ivra::HelixPlugin3D
