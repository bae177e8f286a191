#include "Ivra.UI/Controls/Board/Geometry/Targets.h"

#include <algorithm>

namespace Ivra::UI {

QPointF GetTargetPosition(QPointF wanted, QSizeF size, QRectF usable, QSizeF board) {
  const auto fit = [](double center, double length, double from, double to, double whole) {
    const double half = std::min(length, whole) / 2;
    constexpr double rounding = 0.5;  // What was scaled to exactly that room still fits.
    if (to - from < length - rounding) from = 0, to = whole;
    return std::max(from + half, std::min(center, to - half));
  };
  return {fit(wanted.x(), size.width(), usable.left(), usable.right(), board.width()),
          fit(wanted.y(), size.height(), usable.top(), usable.bottom(), board.height())};
}

std::optional<QSizeF> SizeInSight(std::optional<QSizeF> wish, QRectF usable) {
  if (!wish || usable.isEmpty()) return wish;
  return wish->scaled(wish->boundedTo(usable.size()), Qt::KeepAspectRatio);
}

Motion ZoomToFit(const Placement& item, QRectF usable) {
  const double angle = std::fmod(std::fmod(item.Angle, 360) + 360, 360);
  const int quarters = static_cast<int>(std::ceil((angle - 45) / 90));
  const QSizeF size = quarters % 2 == 0 ? item.Size : item.Size.transposed();
  const double scale = 0.96 * std::min(usable.width() / size.width(), usable.height() / size.height());
  return {usable.center() - item.Center, {scale, scale}, quarters * 90 - angle};
}

bool Fills(const Placement& item, QRectF usable) {
  const Motion rest = ZoomToFit(item, usable);
  const bool isAside = rest.Translation.manhattanLength() > 50;  // Two high pages may stand side by side.
  return !isAside && std::abs(rest.Scale.width() - 1) < 0.01 && std::abs(rest.Rotation) < 1;
}

}  // namespace Ivra::UI
