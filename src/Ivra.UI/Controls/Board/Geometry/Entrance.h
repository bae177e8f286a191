#pragma once
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"
#include "Ivra.UI/Controls/Board/Geometry/ItemRules.h"
#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {

/// How an item comes onto the board: where it is first seen, and the motion that takes it to its place.
struct Entrance {
  Placement Start;
  Motion Way;
  bool IsRestored = false;  // It stands where it was left, and keeps its stacking number.
};

/// All that decides an entrance.
struct Arrival {
  std::optional<ItemInstanceShowSource> Source;
  std::optional<Sdk::BoardTransform> Record;
  ItemRules Rules;
  double AspectRatio = 1;
  std::optional<QSizeF> IdealSize;
  QSizeF Parent;         // The size of the board, or of the item that it is attached to.
  double FullWidth = 0;  // The width of which the record tells its share.
  QRectF Usable;         // The part of the board in which a new item shall lie.
  /// Middles on the board where it would lie exactly on its like. In a fan, the middles of their left edges.
  std::vector<QPointF> Taken;
  double RoomInFan = 0;  // The longer side that it may get there; 0 if it isn't in one.
  bool IsAttached = false;
  bool MayTurn = true;

  Entrance Plan() const;
};

}  // namespace Ivra::UI
