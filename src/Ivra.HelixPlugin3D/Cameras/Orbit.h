#pragma once
#include "Ivra.HelixPlugin3D/Cameras/PerspectiveCamera.h"
#include "Ivra.HelixPlugin3D/Geometry/Bounds.h"

// How a camera moves around a model. Angles are in degrees.
namespace Ivra::HelixPlugin3D {

/// The directions that a model's format implies: where its top is, and where its front looks.
struct Orientation {
  QVector3D Up{0, 0, 1};
  QVector3D Front{0, 1, 0};

  bool operator==(const Orientation&) const = default;
};

/// Where a camera stands, seen from what it looks at: at first in front of it, then turned to the side, and up by the
/// pitch.
QVector3D GetCameraRelativePosition(const Orientation& model, float pitch, float azimuth, float distance);

/// Turns the camera around the centre, and keeps looking there: to the side, and up. It stops short of the poles, where
/// the picture would flip.
PerspectiveCamera Orbit(const PerspectiveCamera& camera, QVector3D center, QVector3D up, float aside, float upwards);

/// Moves the camera back or forth until it sees the whole sphere. The aspect ratio is the picture's width over its
/// height.
PerspectiveCamera Frame(PerspectiveCamera camera, const BoundingSphere& sphere, float aspectRatio);

}  // namespace Ivra::HelixPlugin3D
