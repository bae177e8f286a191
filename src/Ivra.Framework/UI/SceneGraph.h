#pragma once
#include <QByteArray>
#include <QRectF>
#include <array>

namespace Ivra::Framework::UI {

/// Keeps Qt's atlas of small pictures small. It would be larger than the screen: 64 MB on a wall, for a handful of
/// icons and shadows. Call this before the first window draws.
inline void ConfigureSceneGraph() {
  for (const char* side : {"QSG_ATLAS_WIDTH", "QSG_ATLAS_HEIGHT"}) qputenv(side, "512");
}

/// Room for the soft edge of a shape with round corners, also where it is seen at an eighth of its size. What lies
/// further inside can be drawn without blending: in half the time, and sparing all that lies below.
constexpr double SoftRim(double radius) { return 8 + 0.3 * radius; }

/// The strip of triangles that fills what lies between two rectangles.
inline std::array<QPointF, 10> RimBetween(const QRectF& outer, const QRectF& inner) {
  return {outer.topLeft(),     inner.topLeft(),    outer.topRight(),   inner.topRight(), outer.bottomRight(),
          inner.bottomRight(), outer.bottomLeft(), inner.bottomLeft(), outer.topLeft(),  inner.topLeft()};
}

}  // namespace Ivra::Framework::UI
