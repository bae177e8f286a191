#include "Ivra.ActivitiesPlugin/Presenter/PresenterRecords.h"

#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::ActivitiesPlugin {
namespace {

/// A stroke may leave the page a little.
bool isNearPage(double share) { return share > -1 && share < 2; }

}  // namespace

std::optional<Ink::InkStroke> PresenterStroke::ToInk() const {
  const std::optional<QColor> color = ColorHelper::Parse(Color);
  if (!color || !(Size > 0 && Size < Ink::UnitsPerSide) || Points.empty()) return std::nullopt;
  std::vector<Ink::InkPoint> points;
  for (const PresenterPoint& point : Points) {
    if (!isNearPage(point.X) || !isNearPage(point.Y)) return std::nullopt;
    points.push_back({float(point.X * Ink::UnitsPerSide), float(point.Y * Ink::UnitsPerSide), 1});
  }
  return Ink::InkStroke(std::move(points), {.Color = *color, .Size = {Size, Size}, .IgnorePressure = true});
}

}  // namespace Ivra::ActivitiesPlugin
