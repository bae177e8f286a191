#pragma once
#include <QString>
#include <memory>
#include <optional>

#include "Ivra.HelixPlugin3D/Geometry/MeshGeometry3D.h"

namespace Ivra::HelixPlugin3D {

/// What a model's file says about a surface.
struct PhongMaterialCore {
  QString Name;
  std::optional<QVector3D> DiffuseColor;
  QVector3D SpecularColor;
  float SpecularShininess = 0;
  float Opacity = 1;
  // As the file names them: perhaps by a path of another machine. Empty for none.
  QString DiffuseMap, NormalMap, DiffuseAlphaMap;
};

/// One part of a model's file.
struct Object3D {
  std::shared_ptr<const MeshGeometry3D> Geometry;
  /// Null where the file gives it none that is defined: then it is drawn in a plain grey.
  std::shared_ptr<const PhongMaterialCore> Material;
};

}  // namespace Ivra::HelixPlugin3D
