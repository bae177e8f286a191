/*
 * Builds an InkStroke through the given places, narrowing them to float and leaving the pressure
 * to InkPoint's default.
 */
#pragma once
#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

inline InkStroke StrokeThrough(const QList<QPointF>& places, const InkDrawingAttributes& pen = {}) {
  std::vector<InkPoint> points;
  for (const QPointF place : places) points.push_back({static_cast<float>(place.x()), static_cast<float>(place.y())});
  return {std::move(points), pen};
}

}  // namespace Ivra::Ink
