/*
 * Turns a camera on the spot, tests its horizon, and finds where a direction falls in its picture.
 * The first three functions derive the right-hand side as look direction times up direction, so
 * they need these two not to be parallel. Nothing is kept between calls.
 */
#include "Ivra.HelixPlugin3D/Cameras/LookAround.h"

#include <QQuaternion>
#include <cmath>

namespace Ivra::HelixPlugin3D {

PerspectiveCamera LookAround(PerspectiveCamera camera, QPointF step) {
  const QVector3D ahead = camera.LookDirection.normalized();
  const QVector3D right = QVector3D::crossProduct(ahead, camera.UpDirection).normalized();
  const double aside = camera.UpDirection.z() < 0 ? -step.x() : step.x();  // Also for who sees it upside down.
  // The right factor acts first: the tilt about the camera's own side, then the turn about the
  // world's vertical. In this order a level side stays level, so the horizon doesn't begin to
  // roll.
  const QQuaternion turn =
      QQuaternion::fromAxisAndAngle({0, 0, 1}, float(aside)) * QQuaternion::fromAxisAndAngle(right, float(step.y()));
  camera.LookDirection = turn.rotatedVector(ahead).normalized();
  // At a right angle, however many steps there were.
  const QVector3D turnedRight = turn.rotatedVector(right);
  camera.UpDirection = QVector3D::crossProduct(turnedRight, camera.LookDirection).normalized();
  return camera;
}

bool IsLevel(const PerspectiveCamera& camera) {
  constexpr double slant = 5;
  // The length is the sine of the angle between both directions: near zero where they are parallel
  // or one is null, and then there is no horizon to judge.
  const QVector3D right = QVector3D::crossProduct(camera.LookDirection.normalized(), camera.UpDirection.normalized());
  return right.length() > 0.01f && std::abs(right.normalized().z()) <= std::sin(qDegreesToRadians(slant));
}

std::optional<QPointF> Project(QVector3D direction, const PerspectiveCamera& camera, QSizeF picture) {
  const QVector3D ahead = camera.LookDirection.normalized();
  const QVector3D right = QVector3D::crossProduct(ahead, camera.UpDirection).normalized();
  const QVector3D up = QVector3D::crossProduct(right, ahead);
  const double depth = QVector3D::dotProduct(direction, ahead);
  if (depth <= 0) return std::nullopt;
  const double scale = FocalLengthOf(camera, picture.height()) / depth;
  // At 90 degrees and a height of 1000 the focal length is 500, so a direction 45 degrees to the
  // right lands at x = 500. The minus is there because a picture's y grows downwards.
  const QPointF place(scale * QVector3D::dotProduct(direction, right), -scale * QVector3D::dotProduct(direction, up));
  constexpr double rounding = 0.01;
  const bool isSeen =
      std::abs(place.x()) <= picture.width() / 2 + rounding && std::abs(place.y()) <= picture.height() / 2 + rounding;
  return isSeen ? std::optional(place) : std::nullopt;
}

double FocalLengthOf(const PerspectiveCamera& camera, double height) {
  return height / 2 / std::tan(qDegreesToRadians(double(camera.FieldOfView)) / 2);
}

}  // namespace Ivra::HelixPlugin3D
