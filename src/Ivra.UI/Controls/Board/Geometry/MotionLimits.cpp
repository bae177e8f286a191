#include "Ivra.UI/Controls/Board/Geometry/MotionLimits.h"

#include <algorithm>

namespace Ivra::UI {

QPointF MotionLimits::ConstraintPosition(QPointF center, QSizeF size) const {
  const auto keep = [](double position, double length, double board) {
    constexpr double visibleBand = 200;
    const double slack = std::max(0.0, length / 2 - visibleBand);
    return std::clamp(position, -slack, board + slack);
  };
  const QPointF wanted = ParentToBoard.map(center);
  return ParentToBoard.inverted().map(
      QPointF(keep(wanted.x(), size.width(), Board.width()), keep(wanted.y(), size.height(), Board.height())));
}

double MotionLimits::ConstraintScale(QSizeF size, double scale) const {
  return NoScale ? 1 : LimitScale(size, scale, IsAttached ? MinSize / 2 : MinSize, MaxSize);
}

double LimitScale(QSizeF size, double scale, QSizeF min, QSizeF max) {
  scale = std::min({scale, max.width() / size.width(), max.height() / size.height()});
  return std::max({scale, min.width() / size.width(), min.height() / size.height()});
}

}  // namespace Ivra::UI
