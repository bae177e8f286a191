#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"

namespace Ivra::HelixPlugin3D {

Obj3DModelsPool& Obj3DModelsPool::Instance() {
  static Obj3DModelsPool pool;
  return pool;
}

QString Obj3DModelsPool::KeyOf(const Item& item) {
  const Core::ItemRelativeOrigin origin = item.RelativeOrigin();
  return QStringList{origin.Name(), origin.Path(), item.Id()}.join('|');
}

void Obj3DModelsPool::Clear() {
  for (const auto& model : std::exchange(Models, {})) model->Clear();
}

}  // namespace Ivra::HelixPlugin3D
