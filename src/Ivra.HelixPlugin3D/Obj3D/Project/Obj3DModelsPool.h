#pragma once
#include <QHash>

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DModel.h"

namespace Ivra::HelixPlugin3D {

/// The one place where items and views meet over what they share.
class Obj3DModelsPool {
 public:
  static Obj3DModelsPool& Instance();

  /// The models of the items that were prepared since the project was opened.
  QHash<QString, std::shared_ptr<Obj3DModel>> Models;
  /// An item's id alone would not do: an imported file may have that of one in the universe.
  static QString KeyOf(const Item& item);

  /// Lets go of all models. Called when a project is left.
  void Clear();
};

}  // namespace Ivra::HelixPlugin3D
