#pragma once
#include <QSizeF>
#include <optional>

#include "Ivra.HelixPlugin3D/Cameras/PerspectiveCamera.h"

// How a camera looks around from where it stands. The world's top is at +z. Angles are in degrees.
namespace Ivra::HelixPlugin3D {

/// Turns the camera to the left and up, so that what it sees goes to the right and down with a finger. It may go over
/// the poles.
PerspectiveCamera LookAround(PerspectiveCamera camera, QPointF step);

/// Whether it looks anywhere, with a horizon that is level to 5 degrees. It may be upside down.
bool IsLevel(const PerspectiveCamera& camera);

/// Where something in that direction is seen, from the middle of the picture and in its pixels. Nothing where it is
/// beyond the edges.
std::optional<QPointF> Project(QVector3D direction, const PerspectiveCamera& camera, QSizeF picture);

/// How many pixels a radian has in the middle of the picture.
double FocalLengthOf(const PerspectiveCamera& camera, double height);

}  // namespace Ivra::HelixPlugin3D
