#pragma once
#include <QRectF>
#include <QTransform>

namespace Ivra::UI {

/// Keeps a piece of an item's chrome within reach. It belongs to a corner of the item; while that corner is off the
/// visible board, it slides along the item to the nearest spot that is on both.
struct BoardConstraint {
  Qt::Corner Corner = Qt::TopLeftCorner;
  double Inset = 0;   // From the item's edges.
  double Outset = 0;  // From the edges of the visible board.

  /// In the item's own coordinates. `visible` is in the board's.
  QPointF Place(QSizeF item, const QTransform& itemToBoard, QRectF visible) const;
};

}  // namespace Ivra::UI
