#pragma once
#include <QVector3D>
#include <algorithm>
#include <cmath>

namespace Ivra::HelixPlugin3D {

/// Where a model's corners are counted from, in the coordinates of its files. Those of a map are too large for single
/// precision.
struct ModelOrigin {
  double X = 0, Y = 0, Z = 0;  // Whole numbers: nothing is lost when they are added again.

  /// For a model with a corner there. One near zero keeps its own.
  static ModelOrigin Near(double x, double y, double z) {
    constexpr double nearest = 1e5, farthest = 1e12;  // Below, a hundredth is exact enough. Beyond, it is no place.
    const double distance = std::max({std::abs(x), std::abs(y), std::abs(z)});
    if (distance < nearest || distance > farthest) return {};
    return {std::round(x), std::round(y), std::round(z)};
  }

  bool operator==(const ModelOrigin&) const = default;
  /// From here to that place.
  QVector3D To(double x, double y, double z) const { return QVector3D(float(x - X), float(y - Y), float(z - Z)); }
};

}  // namespace Ivra::HelixPlugin3D
