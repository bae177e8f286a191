#pragma once
#include <gmock/gmock.h>

#include "Ivra.UI/Controls/Board/Geometry/Placement.h"
#include "Support/Printing.h"

namespace Ivra::UI {

inline void PrintTo(const Placement& place, std::ostream* out) {
  *out << place.Size.width() << " x " << place.Size.height() << " at (" << place.Center.x() << ", " << place.Center.y()
       << "), turned by " << place.Angle;
}

/// Within a hundredth of a pixel and of a degree.
MATCHER_P(IsAt, wanted, testing::PrintToString(wanted)) {
  const QSizeF excess = arg.Size - wanted.Size;
  return std::max({Length(arg.Center - wanted.Center), std::abs(excess.width()), std::abs(excess.height()),
                   std::abs(arg.Angle - wanted.Angle)}) < 0.01;
}

inline auto LiesAt(QPointF center, QSizeF size, double angle = 0) { return IsAt(Placement{center, size, angle}); }

}  // namespace Ivra::UI
