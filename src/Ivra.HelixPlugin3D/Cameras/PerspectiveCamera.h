#pragma once
#include <QVector3D>

namespace Ivra::HelixPlugin3D {

/// An eye in a scene.
struct PerspectiveCamera {
  QVector3D Position;
  /// Its length is the distance to what the camera turns around, where it does.
  QVector3D LookDirection;
  QVector3D UpDirection{0, 0, 1};
  float FieldOfView = 45;  ///< Up and down, in degrees.

  bool operator==(const PerspectiveCamera&) const = default;
};

}  // namespace Ivra::HelixPlugin3D
