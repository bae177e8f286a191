#pragma once
#include <QHash>
#include <map>

#include "Ivra.HelixPlugin3D/Geometry/FaceType.h"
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

  // On these two all panoramas are drawn, from their middle. Each is made at first use, and stays.
  const std::shared_ptr<const MeshGeometry3D>& CubeFaceGeometry(FaceType face);
  const std::shared_ptr<const MeshGeometry3D>& SphereGeometry();

 private:
  std::map<FaceType, std::shared_ptr<const MeshGeometry3D>> _faces;
  std::shared_ptr<const MeshGeometry3D> _sphere;
};

}  // namespace Ivra::HelixPlugin3D
