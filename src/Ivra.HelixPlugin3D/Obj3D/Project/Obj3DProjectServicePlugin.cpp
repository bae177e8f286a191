#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"

#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"
#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"

namespace Ivra::HelixPlugin3D {

void Obj3DProjectService::OnProjectExit() {
  Obj3DModelsPool::Instance().Clear();
  EffectsManagerHelper::Cleanup();
}

}  // namespace Ivra::HelixPlugin3D
