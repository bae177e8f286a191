#pragma once
#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {

/// How far gestures may take one item.
struct MotionLimits {
  QSizeF Board;
  QSizeF MinSize{80, 80};
  QSizeF MaxSize{6000, 6000};
  bool NoScale = false;
  bool NoRotate = false;
  bool IsAttached = false;
  QTransform ParentToBoard;

  /// The nearest centre at which an item of that size keeps its centre, or at least 200 pixels of itself, on the
  /// board. Both centres are in the parent's coordinates.
  QPointF ConstraintPosition(QPointF center, QSizeF size) const;

  /// The nearest scale that a pinch may give. An attached item may shrink to half its minimum.
  double ConstraintScale(QSizeF size, double scale) const;
};

/// The nearest scale that keeps the size within both limits. Where they conflict, the minimum wins.
double LimitScale(QSizeF size, double scale, QSizeF min, QSizeF max);

}  // namespace Ivra::UI
