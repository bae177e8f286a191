#pragma once
#include <QPointF>
#include <QSizeF>
#include <cmath>

namespace Ivra::Framework {

/// Width by height; 1 where there is no height.
constexpr double GetAspectRatio(QSizeF size) { return size.height() == 0 ? 1 : size.width() / size.height(); }

/// The same proportions, with the longer side at `longest`.
constexpr QSizeF FitMax(QSizeF size, double longest) {
  const double ratio = GetAspectRatio(size);
  return ratio > 1 ? QSizeF(longest, longest / ratio) : QSizeF(longest * ratio, longest);
}

/// Strictly closer than `distance`.
constexpr bool IsNear(QPointF a, QPointF b, double distance) {
  return QPointF::dotProduct(a - b, a - b) < distance * distance;
}

/// A place on earth, in degrees.
struct Geopoint {
  double Latitude = 0;
  double Longitude = 0;

  /// Within about two metres.
  bool IsEqualTo(Geopoint other) const {
    constexpr double tolerance = 0.00002 + 1e-12;  // The bound itself counts, however it was rounded.
    return std::abs(Latitude - other.Latitude) <= tolerance && std::abs(Longitude - other.Longitude) <= tolerance;
  }
};

}  // namespace Ivra::Framework
