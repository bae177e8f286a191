/*
 * Places a camera relative to a model: from angles and a distance, by a step around a centre, or
 * so far back that a sphere fits the picture. Orbit and Frame both leave a look direction that is
 * as long as the distance to the centre, and a position that is the centre minus that vector.
 */
#include "Ivra.HelixPlugin3D/Cameras/Orbit.h"

#include <QQuaternion>
#include <cmath>

namespace Ivra::HelixPlugin3D {
namespace {

constexpr float margin = 1.04f;

QQuaternion turn(QVector3D axis, float angle) { return QQuaternion::fromAxisAndAngle(axis, angle); }

}  // namespace

QVector3D GetCameraRelativePosition(const Orientation& model, float pitch, float azimuth, float distance) {
  const QVector3D side = QVector3D::crossProduct(model.Front, model.Up);
  // The pitch acts before the azimuth. With the default orientation, a pitch of 90 gives (0, 0,
  // distance), and an azimuth of 90 alone gives (distance, 0, 0).
  return (turn(model.Up, -azimuth) * turn(side, pitch)).rotatedVector(model.Front * distance);
}

PerspectiveCamera Orbit(const PerspectiveCamera& camera, QVector3D center, QVector3D up, float aside, float upwards) {
  // About 5.7 degrees. From the equator, at 90, a step can thus go at most some 84.3 degrees
  // either way.
  static const float pole = qRadiansToDegrees(std::acos(0.995f));
  const QVector3D offset = camera.Position - center;
  // Rounding may push the product slightly beyond 1, where acos gives no number.
  const float height = std::clamp(QVector3D::dotProduct(offset.normalized(), up.normalized()), -1.f, 1.f);
  const float fromTop = qRadiansToDegrees(std::acos(height));
  // A stored camera may stand nearer to a pole: then it can only go away from that.
  const float step = std::clamp(upwards, std::min(0.f, fromTop - (180 - pole)), std::max(0.f, fromTop - pole));

  const QVector3D side = QVector3D::crossProduct(offset, up);
  const QVector3D turned = (turn(up, -aside) * turn(side, step)).rotatedVector(offset);
  PerspectiveCamera result = camera;
  result.Position = center + turned;
  result.LookDirection = -turned;
  return result;
}

PerspectiveCamera Frame(PerspectiveCamera camera, const BoundingSphere& sphere, float aspectRatio) {
  const float halfHeight = std::tan(qDegreesToRadians(camera.FieldOfView) / 2);
  const float narrowest = std::atan(halfHeight * std::min(1.f, aspectRatio));
  // A sphere without a size would put the camera into its centre, with a look direction of null.
  const float radius = sphere.Radius > 0 ? sphere.Radius : 1;
  // The sphere touches the cone of the narrower half angle at radius / sine. With 45 degrees, a
  // wide picture and a radius of 1 that is 1.04 / 0.383, about 2.72.
  camera.LookDirection = camera.LookDirection.normalized() * (margin * radius / std::sin(narrowest));
  camera.Position = sphere.Center - camera.LookDirection;
  return camera;
}

}  // namespace Ivra::HelixPlugin3D
