#pragma once
#include <QHash>

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DModel.h"

namespace Ivra::HelixPlugin3D {

/// The one place where items and views meet over what they share.
class Obj3DModelsPool {
 public:
  static Obj3DModelsPool& Instance();

  /// The model of each 3D model's item that was prepared since the project was opened, by the item's id.
  QHash<QString, std::shared_ptr<Obj3DModel>> Models;

  /// Lets go of all models. Called when a project is left.
  void Clear();
};

}  // namespace Ivra::HelixPlugin3D
