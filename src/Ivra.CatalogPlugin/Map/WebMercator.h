#pragma once
#include <QPointF>
#include <cmath>
#include <numbers>

// The projection of street maps. The world is a square with sides of 1, whose y grows southwards.
namespace Ivra::CatalogPlugin {

/// In degrees.
struct GeoPoint {
  double Latitude = 0;
  double Longitude = 0;
  bool operator==(const GeoPoint&) const = default;
};

/// Where the square ends in the north and the south.
constexpr double FarthestLatitude = 85.05112878;

inline QPointF ToMap(const GeoPoint& point) {
  const double s = std::sin(std::clamp(point.Latitude, -FarthestLatitude, FarthestLatitude) * std::numbers::pi / 180);
  return {(point.Longitude + 180) / 360, 0.5 - std::log((1 + s) / (1 - s)) / (4 * std::numbers::pi)};
}

/// About the width of a door: two flats of one house are there.
inline bool IsSamePlace(const GeoPoint& a, const GeoPoint& b) {
  constexpr double degrees = 0.00002 + 1e-12;
  return std::abs(a.Latitude - b.Latitude) <= degrees && std::abs(a.Longitude - b.Longitude) <= degrees;
}

/// The side of the world in pixels. Zoom levels may lie between two whole ones.
inline double WorldSize(double zoomLevel) { return 256 * std::exp2(zoomLevel); }

}  // namespace Ivra::CatalogPlugin
